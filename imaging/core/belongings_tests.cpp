// Tests of pages, special data and keywords.
#include <cstdlib>
#include <cstring>

#include <gtest/gtest.h>

#include "imaging/core/formats.h"
#include "imaging/core/image_info.h"
#include "imaging/core/image_store.h"
#include "imaging/core/images.h"
#include "imaging/core/keywords.h"
#include "imaging/core/pages.h"
#include "imaging/core/special_data.h"

namespace {
// Each test gives its pages different widths, so this list shows which pages are there and in
// which order. Pages count from 1.
std::vector<int> widths(HIMAGE image) {
    std::vector<int> all;
    for (int page = 1; page <= KblGetPageCount(image); ++page)
        all.push_back(KBLWidth(KblGetPage(image, page)));
    return all;
}

HIMAGE wide(int width) { return KBLCreateImage(width, 1, 24); }

TEST(Pages, KeepTheirOrder) {
    OwnedImage image(wide(1));
    // An image without added pages has just page 1, which is the image itself.
    EXPECT_EQ(KblGetPage(image.get(), 2), 0);
    // A page goes behind the one at the given position, so widths 2, 3 and 4 land behind pages 1,
    // 2 and 3.
    for (int position = 1; position <= 3; ++position)
        EXPECT_EQ(KblAddPage(image.get(), wide(position + 1), position), image.get());
    EXPECT_EQ(widths(image.get()), (std::vector{1, 2, 3, 4}));
    KblAddPage(image.get(), wide(9), 1);
    KblAddPage(image.get(), wide(8), 99); // added behind the last page
    EXPECT_EQ(widths(image.get()), (std::vector{1, 9, 2, 3, 4, 8}));
    // Page 3 is the one of width 2. Five pages remain, so deleting page 7 must fail and change
    // nothing.
    EXPECT_EQ(KblDeletePage(image.get(), 3), image.get());
    EXPECT_EQ(KblDeletePage(image.get(), 7), 0);
    EXPECT_EQ(widths(image.get()), (std::vector{1, 9, 3, 4, 8}));

    const OwnedImage other(wide(7));
    KblAddPage(other.get(), wide(5), 1);
    // The added pages of the target, here the one of width 5, give way to those of the source.
    // Both images keep their own first page.
    EXPECT_TRUE(KblTransferPages(other.get(), image.get()));
    EXPECT_EQ(widths(other.get()), (std::vector{7, 9, 3, 4, 8}));
    EXPECT_EQ(widths(image.get()), std::vector{1});
}

TEST(Pages, OutliveTheirFirstPage) {
    OwnedImage image(wide(1));
    KblAddPage(image.get(), wide(2), 1);
    // Position 0 puts the page before all others, and the returned handle is that new first page.
    const HIMAGE front = KblAddPage(image.get(), wide(5), 0);
    EXPECT_EQ(widths(front), (std::vector{5, 1, 2}));
    // The old first page now belongs to front, so image must not delete it as well.
    image.release();

    tagKxlFormatInfo format{.format = tiffFormat, .options = 4};
    KxlSetFormatInfo(front, format);
    const HIMAGE replaced = KblReplacePage(front, wide(6), 1);
    EXPECT_EQ(widths(replaced), (std::vector{6, 1, 2}));
    // The argument is cleared in the call, so the 4 expected below can only come from the replaced
    // page's settings.
    KxlGetFormatInfo(replaced, format = {});
    EXPECT_EQ(format.options, 4);
    // A width of 0 shows that the old handle is no longer valid. From here on only the returned
    // handle may be used.
    EXPECT_EQ(KBLWidth(front), 0);

    const HIMAGE next = KblDeletePage(replaced, 1);
    EXPECT_EQ(widths(next), (std::vector{1, 2}));
    // Position 0 deletes the first page too. The inner call returns the page that is left, and
    // deleting that one returns 0.
    EXPECT_EQ(KblDeletePage(KblDeletePage(next, 0), 0), 0);
    EXPECT_EQ(KBLWidth(next), 0);
}

TEST(SpecialData, TravelsAsACopy) {
    const OwnedImage from(wide(1)), to(wide(1));
    tagSpecialDataBlock block{0xE2, 3, std::malloc(3)};
    std::memcpy(block.data, "ICC", 3);
    // Blocks need a section first, and a section needs a format other than 0.
    EXPECT_EQ(KblAddSpecialData(from.get(), &block), 0);
    EXPECT_EQ(KblCreateSpecialDataSection(from.get(), 0), 0);
    ASSERT_EQ(KblCreateSpecialDataSection(from.get(), 90), 1);
    ASSERT_EQ(KblAddSpecialData(from.get(), &block), 1);
    // A block without bytes is valid and has to be transferred like the others.
    tagSpecialDataBlock empty{0xFE, 0, nullptr};
    KblAddSpecialData(from.get(), &empty);

    ASSERT_EQ(KblTransferSpecialData(from.get(), to.get()), 1);
    // The source is emptied before the target is checked, so the target can't be leaning on the
    // source's data.
    KblDropExifAndSpecialData(from.get());
    EXPECT_EQ(KblTransferSpecialData(from.get(), to.get()), 1); // `from` has no data, so those of `to` stay
    EXPECT_EQ(KblGetSpecialDataFormat(to.get()), 90u);
    const uintptr_t first = KblGetSpecialDataPosFirst(to.get());
    EXPECT_EQ(std::memcmp(KblGetSpecialDataAt(to.get(), first)->data, "ICC", 3), 0);
    const uintptr_t second = KblGetSpecialDataPosNext(to.get(), first);
    EXPECT_EQ(KblGetSpecialDataAt(to.get(), second)->tag, 0xFEu);
    // Position 0 marks the end of the list.
    EXPECT_EQ(KblGetSpecialDataPosNext(to.get(), second), 0u);
    EXPECT_EQ(KblGetSpecialDataAt(to.get(), 7), nullptr);
}

TEST(Keywords, AreKeptOnceInTheirOrder) {
    int set = KblCreateKeywordSet();
    // Three of the six are kept. "beach" and "ČÁP" differ from earlier ones only in case, also
    // beyond ASCII, and the empty one is not added.
    for (const char* keyword : {"Beach", "Čáp", "beach", "ČÁP", "", "Sun"})
        KblAddKeyword(set, keyword);
    EXPECT_EQ(KblGetKeywordCount(set), 3ul);
    const unsigned long stork = KblGetNextKeywordPos(set, KblGetFirstKeywordPos(set));
    EXPECT_EQ(KblGetKeywordPos(set, "čÁP"), stork);
    EXPECT_EQ(KblRemoveKeyword(set, "BEACH"), 1);
    EXPECT_EQ(KblRemoveKeyword(set, "BEACH"), 0);
    EXPECT_STREQ(KblGetKeywordAtPos(set, stork), "Čáp"); // the position is still valid
    // With "Beach" gone only "Sun" follows the stork, and 0 comes after it.
    EXPECT_EQ(KblGetNextKeywordPos(set, KblGetNextKeywordPos(set, stork)), 0ul);
    EXPECT_EQ(KblDeleteKeywordSet(set), 1);
    // Deleting also clears the caller's variable, so a second call finds no set and returns 0.
    EXPECT_EQ(set, 0);
    EXPECT_EQ(KblDeleteKeywordSet(set), 0);
}
} // namespace
