/*
 * Lets libFuzzer run arbitrary bytes through the parser and, if they pass, through the readers of
 * dialogs and pictures.
 */
#include "platform/windows/dialogs/dialog_template.h"
#include "platform/windows/resource_file.h"
#include "platform/windows/resource_picture.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    auto file = ResourceFile::parse({data, data + size});
    if (!file) return 0;
    for (uint32_t id : {1u, 2u, 0x10000u}) {
        readDialogTemplate(file->find(ResourceFile::Dialog, id));
        // Colouring is included because it walks the coverage by width and height alone.
        if (auto picture = readResourcePicture(file->find(ResourceFile::Picture, id), 144)) colorCoverage(*picture, 0);
    }
    return 0;
}
