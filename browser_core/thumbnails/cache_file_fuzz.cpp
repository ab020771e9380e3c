#include "browser_core/thumbnails/cache_file.h"
#include "browser_core/thumbnails/preview_block.h"
#include "imaging/core/images.h"
#include "platform/base/test_folder.h"

// The input is a whole cache file. The seeds contain previews of the two pictures that are looked up.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    static const TestFolder folder;
    const std::string path = folder.path + "/cache.dat";
    auto file = File::open(path, FileMode::create);
    if (!file || !file->write(data, size) || !file->close()) return 0;
    const auto cache = CacheFile::openOrCreate(path, {.capacity = 2});
    const FileStamp stamp{.size = 1, .written = {1}};
    std::vector<uint8_t> block;
    for (const char* picture : {"/plain.png", "/photo.jpg"}) {
        block = cache->lookup(picture, stamp);
        if (const HIMAGE image = imageOfBlock(block)) KBLDeleteImage(image);
    }
    cache->insert("/new.jpg", stamp, std::vector<uint8_t>(100));
    cache->compact(true);
    return 0;
}
