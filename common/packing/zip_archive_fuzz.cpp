/*
 * Passes the fuzzer's bytes to packedBitmap() directly, then through a file to the preview reader
 * and to ZipArchive, whose members it reads.
 */
#include "common/packing/drawing_preview.h"
#include "common/packing/zip_archive.h"
#include "platform/base/file.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    std::string_view bytes(reinterpret_cast<const char*>(data), size);
    GlobalFree(packedBitmap(bytes));

    static const std::string path = cacheFolder() + "/fuzzed.zip";
    auto file = File::open(path, FileMode::create);
    if (!file || !file->write(bytes) || !file->close()) return 0;
    GlobalFree(Kmf40_LoadPreviewData(path.c_str()));
    auto archive = ZipArchive::open(path);
    if (!archive) return 0;
    // A limit of 1 MiB per member keeps highly compressed input fast.
    for (const ZipMember& member : archive->members())
        (void)archive->read(member, 1 << 20);
    return 0;
}
