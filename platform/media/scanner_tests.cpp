#include "platform/media/scanner.h"

#include <gtest/gtest.h>

#include "platform/base/file.h"
#include "platform/base/memory_block.h"
#include "platform/base/replace_file.h"
#include "platform/base/test_folder.h"
#include "platform/graphics/gdi.h"
#include "platform/media/scanned_page.h"

namespace {
std::vector<uint8_t> bytesOf(HGLOBAL block) {
    const BlockLock lock(block);
    return {lock.get(), lock.get() + lock.size()};
}
const BITMAPINFOHEADER& headOf(const std::vector<uint8_t>& page) {
    return *reinterpret_cast<const BITMAPINFOHEADER*>(page.data());
}
std::vector<int> pixelsOf(const std::vector<uint8_t>& page) {
    const int depth = headOf(page).biBitCount;
    const size_t head = sizeof(BITMAPINFOHEADER) + (depth > 8 ? 0 : sizeof(RGBQUAD) << depth);
    return {page.begin() + ptrdiff_t(head), page.end()};
}
} // namespace

TEST(ScannedPage, MakesOneBitmapOfEveryForm) {
    using F = ScanFrame;
    const struct {
        const char* name;
        std::vector<F> frames;
        std::vector<uint8_t> bytes; // of each frame
        int depth, height;
        std::vector<int> pixels;
    } cases[] = {
        {"grey", {{F::Grey, 8, 3, 2, 3}}, {1, 2, 3, 4, 5, 6}, 8, 2, {1, 2, 3, 0, 4, 5, 6, 0}},
        {"black and white", {{F::Grey, 1, 9, 1, 2}}, {0xA5, 0x80}, 1, 1, {0xA5, 0x80, 0, 0}},
        {"colours", {{F::Colours, 8, 1, 2, 3}}, {10, 20, 30, 40, 50, 60}, 24, 2, {30, 20, 10, 0, 60, 50, 40, 0}},
        {"fine colours", {{F::Colours, 16, 1, 1, 6}}, {9, 10, 9, 20, 9, 30}, 24, 1, {30, 20, 10, 0}},
        {"three passes",
         {{F::Green, 8, 2, 1, 2}, {F::Red, 8, 2, 1, 2}, {F::Blue, 8, 2, 1, 2}},
         {7, 8},
         24,
         1,
         {7, 7, 7, 8, 8, 8, 0, 0}},
        {"of unknown length, with padding",
         {{F::Grey, 8, 1, -1, 4}},
         {1, 0, 0, 0, 2, 0, 0, 0, 3},
         8,
         2,
         {1, 0, 0, 0, 2, 0, 0, 0}},
    };
    for (const auto& each : cases) {
        ScannedPage page;
        for (const ScanFrame& frame : each.frames) {
            ASSERT_TRUE(page.begin(frame, 300)) << each.name;
            for (const uint8_t byte : each.bytes)
                ASSERT_TRUE(page.add(&byte, 1));
        }
        const auto block = page.take();
        ASSERT_TRUE(block) << each.name;
        const auto bytes = bytesOf(*block);
        GlobalFree(*block);
        EXPECT_EQ(headOf(bytes).biBitCount, each.depth) << each.name;
        EXPECT_EQ(headOf(bytes).biHeight, -each.height) << each.name;
        EXPECT_EQ(headOf(bytes).biXPelsPerMeter, 11811);
        EXPECT_EQ(pixelsOf(bytes), each.pixels) << each.name;
    }
}

TEST(ScannedPage, RefusesWhatCantBe) {
    using F = ScanFrame;
    for (const F& frame :
         {F{F::Grey, 8, 0, 5, 10}, F{F::Grey, 8, 10, 5, 9}, F{F::Grey, 12, 10, 5, 20}, F{F::Colours, 1, 8, 5, 3},
          F{F::Grey, 8, 1 << 30, 5, 1 << 30}, F{F::Colours, 8, 200'000, 200'000, 600'000}})
        EXPECT_FALSE(ScannedPage().begin(frame, 0)) << frame.width << " " << frame.bits;
    ScannedPage empty;
    EXPECT_FALSE(empty.take());
    ASSERT_TRUE(empty.begin({F::Grey, 8, 4, 4, 4}, 0));
    EXPECT_FALSE(empty.take()) << "no row has come";
}

// The scanner library's own device for tests, beside its own program.
TEST(Scanner, PagesAreThoseOfOtherPrograms) {
    const TestFolder folder;
    ASSERT_TRUE(replaceFile(folder.path + "/dll.conf", "test\n"));
    ASSERT_TRUE(replaceFile(folder.path + "/test.conf",
                            "number_of_devices 2\nmode Gray\ndepth 8\nresolution 50\n"
                            "test-picture \"Color pattern\"\ngeometry_max 200\nbr_x 80\nbr_y 100\n"));
    setenv("SANE_CONFIG_DIR", folder.path.c_str(), 1);
    const auto found = findScanners();
    ASSERT_TRUE(found);
    ASSERT_EQ(found->size(), 2U);
    EXPECT_NE((*found)[0].name, (*found)[1].name);
    EXPECT_FALSE(openScanner("nothing:0"));
    const auto opened = openScanner("test:0");
    ASSERT_TRUE(opened) << opened.error().text;
    Scanner& scanner = **opened;

    ScanSettings wanted = scanner.settings();
    EXPECT_EQ(wanted.mode.value + wanted.resolution.value, "Gray50");
    EXPECT_EQ(wanted.widest, 200);
    for (const char* mode : {"Gray", "Color"}) {
        wanted.mode.value = mode;
        wanted.resolution.value = "75";
        wanted.width = 60;
        ASSERT_TRUE(scanner.set(wanted));
        ScannedPage page;
        const auto end = scanner.scan(page, {});
        ASSERT_TRUE(end) << end.error().text;
        EXPECT_EQ(*end, ScanEnd::LastPage);
        const auto block = page.take();
        ASSERT_TRUE(block);
        const auto bytes = bytesOf(*block);
        GlobalFree(*block);

        const std::string file = folder.path + "/page.pnm";
        const std::string command = "scanimage -d test:0 --format=pnm --resolution 75 -x 60 --mode " +
                                    std::string(mode) + " --test-picture 'Color pattern' > " + file;
        ASSERT_EQ(std::system(command.c_str()), 0);
        const std::string other = readTextFile(file).valueOr({});
        const int width = headOf(bytes).biWidth, height = -headOf(bytes).biHeight;
        const size_t samples = *mode == 'G' ? 1 : 3, rowBytes = (size_t(width) * samples + 3) / 4 * 4;
        EXPECT_NE(other.find(std::to_string(width) + " " + std::to_string(height)), std::string::npos);
        const size_t start = other.size() - size_t(width) * size_t(height) * samples;
        const std::vector<int> pixels = pixelsOf(bytes);
        size_t different = 0;
        for (size_t i = 0; i < size_t(width) * size_t(height) * samples; ++i) {
            const size_t y = i / (size_t(width) * samples), x = i % (size_t(width) * samples);
            const size_t place = samples == 1 ? x : x / 3 * 3 + 2 - x % 3;
            different += pixels[y * rowBytes + place] != uint8_t(other[start + i]);
        }
        EXPECT_EQ(different, 0U) << mode;
    }

    wanted.source.value = "Automatic Document Feeder";
    ASSERT_TRUE(scanner.set(wanted));
    int pages = 0;
    for (ScanEnd end = ScanEnd::MayHaveMore; end == ScanEnd::MayHaveMore && pages < 100; ++pages) {
        ScannedPage page;
        end = scanner.scan(page, {}).valueOr(ScanEnd::LastPage);
        if (end == ScanEnd::NoMorePaper) break;
        EXPECT_EQ(end, ScanEnd::MayHaveMore);
    }
    EXPECT_EQ(pages, 8) << "its ten sheets, less the two above";
}
