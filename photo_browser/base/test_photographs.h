// Photographs of 24 megapixels for benchmarks, and a report of their time and memory.
#pragma once

#include <fstream>

#include "imaging/core/formats.h"
#include "imaging/core/owned_image.h"
#include "imaging/core/saving.h"
#include "platform/base/file.h"
#include "platform/base/test_folder.h"

class TestPhotographs {
public:
    // The stronger grain of a small sensor gives files of 7 MB, which take longer to decode.
    enum class Grain { fine = 29, coarse = 27 };
    explicit TestPhotographs(int count, Grain amount = Grain::fine) {
        constexpr int width = 6000, height = 4000;
        const OwnedImage image(KBLCreateImage(width, height, 24));
        uint8_t* bits = KBLGetBits(image.get());
        uint32_t grain = 1;
        for (size_t i = 0; i < size_t(width) * height * 3; ++i) {
            grain = grain * 1664525 + 1013904223;
            bits[i] = uint8_t(60 + i / (width * 300) + (i % (width * 3)) / 200 + (grain >> int(amount)));
        }
        KBLSaveImage(image.get(), path(0).c_str(), jpegFormat, 0, 90, nullptr);
        for (int i = 1; i < count; ++i)
            (void)copyFile(path(0), path(i));
    }
    std::string path(int i) const { return folder.path + "/" + std::to_string(i) + ".jpg"; }
    TestFolder folder;
};

inline double peakMegabytes() {
    std::ifstream status("/proc/self/status");
    for (std::string word; status >> word;)
        if (double kilobytes = 0; word == "VmHWM:" && status >> kilobytes) return kilobytes / 1024;
    return 0;
}
