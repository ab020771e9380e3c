/*
 * Feeds arbitrary bytes to the FLIC reader through a file in one folder kept for all runs, asks
 * for five frames whatever the calls return, then releases the animation.
 */
#include "imaging/animation/flic.h"
#include "platform/base/file.h"
#include "platform/base/test_folder.h"

// The reader only accepts files.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    static const TestFolder folder;
    const std::string path = folder.path + "/in.flc";
    if (!File::open(path, FileMode::create)->write(data, size)) return 0;
    FLICSTREAM* flic = nullptr;
    if (FLICFileOpen(&flic, path.c_str()) != 0) return 0;
    for (int frame = 0; frame < 5; ++frame)
        FLICStreamGetNextFrame(flic);
    FLICFileRelease(flic);
    return 0;
}
