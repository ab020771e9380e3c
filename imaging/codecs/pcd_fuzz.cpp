#include <cstring>

#include "imaging/codecs/pcd_picture.h"

// The input is used as the differences of the larger sizes, the only part of the format that can be invalid.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    static const std::vector<uint8_t> start = [] {
        std::vector<uint8_t> bytes(388 * 2048);
        std::memcpy(&bytes[2048], "PCD_IPI", 7);
        bytes[0xE02] = 1 << 2;
        return bytes;
    }();
    std::vector<uint8_t> file = start;
    file.insert(file.end(), data, data + size);
    file.resize(std::max(file.size(), start.size() + 2049));
    errorOf([&] {
        MemoryStream stream(file);
        readPcdPicture(stream, PcdFile(stream), 4, Transfer(Transfer::load));
    });
    return 0;
}
