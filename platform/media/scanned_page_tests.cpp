/*
 * Feeds hand-made frames to a page and compares the finished bitmap's header and pixel bytes,
 * padding included. A table covers the accepted forms, and a second test covers frames that must
 * be refused and pages without a row.
 */
#include "platform/media/scanned_page.h"

#include <gtest/gtest.h>

#include "platform/media/test_page.h"

TEST(ScannedPage, MakesOneBitmapOfEveryForm) {
    using F = ScanFrame;
    // Frames list samples, bits, width, height and bytes per row. The same bytes are sent for each
    // frame, so the three passes give the grey pixels 7, 7, 7 and 8, 8, 8. In the last case, the
    // ninth byte begins a third row that is never completed, so the height is 2.
    const struct {
        const char* name;
        std::vector<F> frames;
        std::vector<uint8_t> bytes; // the bytes of each frame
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
            // Single bytes make every longer row pass through the page's buffer for incomplete
            // rows.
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
    // In turn: no width, 9 bytes for 10 pixels, 12 bits, colours of 1 bit, too wide, and sides
    // within the limit whose product is 120 GB.
    for (const F& frame :
         {F{F::Grey, 8, 0, 5, 10}, F{F::Grey, 8, 10, 5, 9}, F{F::Grey, 12, 10, 5, 20}, F{F::Colours, 1, 8, 5, 3},
          F{F::Grey, 8, 1 << 30, 5, 1 << 30}, F{F::Colours, 8, 200'000, 200'000, 600'000}})
        EXPECT_FALSE(ScannedPage().begin(frame, 0)) << frame.width << " " << frame.bits;
    ScannedPage empty;
    EXPECT_FALSE(empty.take());
    ASSERT_TRUE(empty.begin({F::Grey, 8, 4, 4, 4}, 0));
    EXPECT_FALSE(empty.take()) << "no row has come";
}
