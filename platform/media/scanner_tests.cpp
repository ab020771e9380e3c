/*
 * Runs the scanner functions against two simulated devices that are set up in a temporary SANE
 * configuration. It first finds and opens a device, then scans a grey and a colour page and
 * compares them sample by sample with the output of scanimage. At last it switches the same
 * scanner to its document feeder and reads sheets until none is left. The order matters, since the
 * earlier pages count towards the feeder's sheets.
 */
#include "platform/media/scanner.h"

#include <gtest/gtest.h>

#include "platform/base/file.h"
#include "platform/base/replace_file.h"
#include "platform/base/test_folder.h"
#include "platform/media/scanned_page.h"
#include "platform/media/test_page.h"

// Compares pages of SANE's test device with those of its command-line program.
TEST(Scanner, PagesAreThoseOfOtherPrograms) {
    const TestFolder folder;
    ASSERT_TRUE(replaceFile(folder.path + "/dll.conf", "test\n"));
    ASSERT_TRUE(replaceFile(folder.path + "/test.conf",
                            "number_of_devices 2\nmode Gray\ndepth 8\nresolution 50\n"
                            "test-picture \"Color pattern\"\ngeometry_max 200\nbr_x 80\nbr_y 100\n"));
    // This must come before the first search, as SANE reads its configuration when it starts. The
    // scanimage process inherits the variable and so sees the same devices.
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
        // The bitmap's rows run from top to bottom, which its header expresses by a negative
        // height.
        const int width = headOf(bytes).biWidth, height = -headOf(bytes).biHeight;
        // Bitmap rows are padded to a multiple of 4 bytes: 177 colour pixels have 531 bytes and
        // take 532.
        const size_t samples = *mode == 'G' ? 1 : 3, rowBytes = (size_t(width) * samples + 3) / 4 * 4;
        EXPECT_NE(other.find(std::to_string(width) + " " + std::to_string(height)), std::string::npos);
        // The file's header varies in length, so the start of the samples is counted back from the
        // end.
        const size_t start = other.size() - size_t(width) * size_t(height) * samples;
        const std::vector<int> pixels = pixelsOf(bytes);
        size_t different = 0;
        for (size_t i = 0; i < size_t(width) * size_t(height) * samples; ++i) {
            const size_t y = i / (size_t(width) * samples), x = i % (size_t(width) * samples);
            // Bitmaps store blue first and the file stores red first, so samples 0, 1, 2 are found
            // at 2, 1, 0.
            const size_t place = samples == 1 ? x : x / 3 * 3 + 2 - x % 3;
            different += pixels[y * rowBytes + place] != uint8_t(other[start + i]);
        }
        EXPECT_EQ(different, 0U) << mode;
    }

    wanted.source.value = "Automatic Document Feeder";
    ASSERT_TRUE(scanner.set(wanted));
    int pages = 0;
    // The limit ends the loop if the feeder never runs empty. A failed scan counts as LastPage,
    // which fails the expectation below.
    for (ScanEnd end = ScanEnd::MayHaveMore; end == ScanEnd::MayHaveMore && pages < 100; ++pages) {
        ScannedPage page;
        end = scanner.scan(page, {}).valueOr(ScanEnd::LastPage);
        if (end == ScanEnd::NoMorePaper) break;
        EXPECT_EQ(end, ScanEnd::MayHaveMore);
    }
    EXPECT_EQ(pages, 8) << "its ten sheets, less the two above";
}
