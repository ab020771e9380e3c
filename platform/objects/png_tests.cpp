#include "platform/objects/png.h"

#include <gtest/gtest.h>

#include <cstdlib>

#include "platform/base/file.h"
#include "platform/base/test_folder.h"

// Files of all kinds from other programs, compared with the result of ImageMagick.
TEST(Png, readsWhatOthersWrite) {
    TestFolder folder;
    const std::string file = folder.path + "/a.png", raw = folder.path + "/a.bgra";
    const char* kinds[] = {
        "-depth 8",
        "-depth 8 -interlace PNG",
        "-depth 16 -define png:color-type=2",
        "-alpha set -channel A -evaluate set 40% +channel",
        "-alpha set -channel A -fx i/w +channel -colorspace Gray -define png:color-type=4 -interlace PNG",
        "-colors 200 -define png:color-type=3",
        "-colors 13 -define png:color-type=3 -interlace PNG",
        "-colorspace Gray -define png:color-type=0",
        "-colorspace Gray -depth 2 -define png:color-type=0 -define png:bit-depth=2",
        "-monochrome -define png:color-type=0 -define png:bit-depth=1"};
    for (const char* kind : kinds) {
        const std::string make = "convert -size 37x21 gradient:red-blue -swirl 90 " + std::string(kind) + " " + file +
                                 " && convert " + file + " -depth 8 bgra:" + raw;
        ASSERT_EQ(0, std::system(make.c_str())) << kind;
        const auto expected = readFile(raw);
        const Pixels pixels = readPng(*readFile(file));
        ASSERT_TRUE(pixels) << kind;
        ASSERT_EQ(expected->size(), size_t(pixels->width * pixels->height * 4)) << kind;
        int worst = 0;
        for (int y = 0; y < pixels->height; ++y)
            for (int i = 0; i < pixels->width * 4; ++i)
                worst = std::max(worst, std::abs(pixels->row(y)[i] - (*expected)[size_t(y * pixels->width * 4 + i)]));
        EXPECT_LE(worst, 1) << kind; // 16 bits may be rounded or truncated to 8
    }
}
