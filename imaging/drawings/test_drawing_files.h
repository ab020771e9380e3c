// Drawing files that tests build byte by byte.
#pragma once

#include <string>

#include "imaging/core/formats.h"
#include "imaging/core/saving.h"
#include "imaging/core/test_images.h"
#include "platform/base/replace_file.h"
#include "platform/base/test_folder.h"

// Numbers as 16 bits, low byte first.
inline std::string words(std::initializer_list<int> numbers) {
    std::string bytes;
    for (const int number : numbers) {
        bytes += char(number);
        bytes += char(number >> 8);
    }
    return bytes;
}
inline std::string word32(uint32_t number) { return words({int(number & 0xFFFF), int(number >> 16)}); }

// A metafile with a window from 0, 0 to 100, 50 and a red rectangle on its left half.
inline std::string plainMetafile() {
    const std::string records = words({5, 0, 0x20B, 0, 0}) +          // window origin
                                words({5, 0, 0x20C, 50, 100}) +       // window size: height, width
                                words({7, 0, 0x2FC, 0, 0xFF, 0, 0}) + // red brush
                                words({4, 0, 0x12D, 0}) +             // select the brush
                                words({8, 0, 0x2FA, 5, 0, 0, 0, 0}) + // no pen
                                words({4, 0, 0x12D, 1}) +             // select the pen
                                words({7, 0, 0x41B, 50, 50, 0, 0}) +  // rectangle: bottom, right, top, left
                                words({3, 0, 0});
    return words({1, 9, 0x300, int(records.size() / 2 + 9), 0, 2, 8, 0, 0}) + records;
}

inline std::string placedMetafile(int left, int top, int right, int bottom, int unitsPerInch) {
    return word32(0x9AC6CDD7) + words({0, left, top, right, bottom, unitsPerInch, 0, 0, 0}) + plainMetafile();
}

struct DrawingFiles {
    std::string put(const std::string& name, const std::string& bytes) const {
        const std::string path = folder.path + "/" + name;
        EXPECT_TRUE(replaceFile(path, bytes));
        return path;
    }
    const TestFolder folder;
};

inline std::string bitmapFile(int width, int height) {
    const TestFolder folder;
    const std::string path = folder.path + "/picture.bmp";
    const OwnedImage image = createImage(gradient(width, height));
    EXPECT_TRUE(KBLSaveImage(image.get(), path.c_str(), bmpFormat, 0, 0, nullptr));
    return readTextFile(path).valueOr({});
}
