// Files of a few bytes whose headers specify a picture of a gigabyte.
#include <sys/resource.h>

#include "imaging/core/formats.h"
#include "imaging/core/loading.h"
#include "imaging/core/test_images.h"
#include "platform/base/replace_file.h"
#include "platform/base/test_folder.h"

namespace {
// Fits in a signed 16-bit field. The square, 1,024,000,000, still fits in an int; it is the size
// in bytes at 8 bits per pixel, and 24 bits take three times as much.
constexpr int side = 32000;

// Builds a file piece by piece. Each call appends to the bytes and returns the object, so that a
// whole file can be one expression in the table of cases.
class FileBytes {
public:
    FileBytes& text(std::string_view text) {
        bytes += text;
        return *this;
    }
    FileBytes& zeros(size_t count) {
        bytes.append(count, '\0');
        return *this;
    }
    template <typename... Values>
    FileBytes& words(Values... values) { // of 16 bits each
        // The low byte comes first: 32000 is 0x7D00 and becomes 00 7D. Higher bits are cut off, so
        // a 32-bit number takes two values, its low half first.
        for (const int value : {int(values)...})
            bytes += {char(value), char(value >> 8)};
        return *this;
    }
    std::string bytes;
};

// Linux gives the peak in kilobytes. It never falls during the process, so memory that one case
// has used still counts in the checks of the cases after it.
long memoryPeak() { // in megabytes
    rusage usage{};
    getrusage(RUSAGE_SELF, &usage);
    return usage.ru_maxrss / 1024;
}

TEST(SizeClaims, CostNoMemory) {
    // Offsets in the headers must match the bytes that are written. In a.bmp, 2 + 8 + 22 + 1046 =
    // 1078 bytes precede the data, which is the offset its header gives. Texts that contain zero
    // bytes need a string_view with a length, since a plain literal would end at the first zero.
    // Photoshop files store the high byte first, so their sizes are spelled out there instead of
    // using words().
    const struct {
        const char* name;
        FileBytes file;
    } cases[] = {
        {"a.pcx", FileBytes()
                      .text("\x0A\5\1\x08")
                      .words(0, 0, side - 1, side - 1, 72, 72)
                      .zeros(49)
                      .text("\1")
                      .words(side)
                      .zeros(60)
                      .text("\xFF\x11")},
        {"a.bmp",
         FileBytes().text("BM").zeros(8).words(1078, 0, 40, 0, side, 0, side, 0, 1, 8, 1).zeros(1046).words(0x100)},
        {"a.bmi", FileBytes()
                      .text("KavexBMIa")
                      .words(side, side, 0, 8, 1, 2, 1, 33, 0, 255, 0, 0, side, side, 8, 0, 1, side * side & 0xFFFF,
                             side * side >> 16, 60000)
                      .zeros(60)},
        {"a.tga", FileBytes().words(0, 10, 0, 0, 0, 0, side, side, 0x2020).text("\xFF\1\2\3\4")},
        {"a.gif", FileBytes()
                      .text("GIF89a")
                      .words(side, side)
                      .zeros(3)
                      .text(",")
                      .words(0, 0, side, side)
                      .zeros(1)
                      .text("\x08\2")
                      .zeros(3)},
        {"a.wpg", FileBytes()
                      .text("\xFFWPC\x10")
                      .zeros(3)
                      .text("\1\x16\1")
                      .zeros(5)
                      .text("\x0B\x20")
                      .words(side, side, 8, 75, 75)
                      .text("\xFF\1")
                      .zeros(20)
                      .text("\x10")
                      .zeros(1)},
        {"a.psd", FileBytes()
                      .text("8BPS")
                      .text(std::string_view("\0\1\0\0\0\0\0\0\0\3\0\0\x7D\0\0\0\x7D\0\0\x08\0\3", 22))
                      .zeros(40)},
        // The length of a text that isn't read.
        {"a.png", FileBytes()
                      .text("\x89PNG\r\n\x1A\n")
                      .text(std::string_view(
                          "\0\0\0\x0DIHDR\0\0\0\1\0\0\0\1\x08\2\0\0\0\x90\x77\x53\xDE\x7F\xFF\xFF\xF0pCALx", 34))
                      .zeros(40)},
    };
    const TestFolder folder;
    const long before = memoryPeak();
    for (const auto& [name, file] : cases) {
        const std::string path = folder.path + "/" + name;
        ASSERT_TRUE(replaceFile(path, file.bytes));
        EXPECT_FALSE(OwnedImage(KBLLoadImage(nullptr, path.c_str(), nullptr))) << name;
        tagKblFileInfo info{};
        KBLGetInfoFile(path.c_str(), &info);
        // A wrong header would also make loading fail and prove nothing. The width shows that the
        // header was understood; a.png is exempt because its picture has only one pixel.
        EXPECT_TRUE(info.width == side || name == std::string("a.png")) << name << " is well formed";
        // The limit is relative to the peak before the first case. Filling a picture of 8 bits
        // would add about 976 megabytes.
        EXPECT_LT(memoryPeak(), before + 100) << name;
    }
}
} // namespace
