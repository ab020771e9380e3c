#include "imaging/drawings/drawings.h"
#include "imaging/drawings/embedded_previews.h"
#include "platform/base/test_folder.h"

// The readers detect the format by the content, so each one is called with every input.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    static const TestFolder folder;
    static const std::string path = folder.path + "/drawing";
    if (Result<File> file = File::open(path, FileMode::create); !file || !file->write(data, size)) return 0;
    for (const auto read : {ReadRiffDrawingPreview, ReadKbrPreview, ReadKmfPreview})
        errorOf([&] { read(path.c_str()); });
    errorOf([&] { ReadEpsPreview(path.c_str(), 20, 20); });
    KvlEpsTestCreator(path.c_str(), "maker");
    return 0;
}
