/*
 * Draws the same rectangle into an enhanced and an old metafile and reads each from a file three
 * times: whole, without its last four bytes, and cut to twelve bytes. The cases expect a page
 * without messages, a page with one message, and an error.
 */
#include "common/components/metafile_pages.h"

#include "common/components/file_pages.h"
#include "platform/base/bytes.h"
#include "platform/base/replace_file.h"
#include "platform/base/test_folder.h"

namespace {
std::vector<uint8_t> drawnNow() {
    const HDC dc = CreateEnhMetaFile(nullptr, nullptr);
    Rectangle(dc, 0, 0, 96, 48);
    return GetEnhMetaFileBits(CloseEnhMetaFile(dc));
}
std::vector<uint8_t> drawnLongAgo() {
    const HDC dc = CreateMetaFile();
    // The only source of the size, as these bits have no stored placement: 96 units become 2540,
    // one inch, and 48 become half an inch.
    SetWindowExtEx(dc, 96, 48);
    Rectangle(dc, 0, 0, 96, 48);
    const HMETAFILE closed = CloseMetaFile(dc);
    const auto bits = GetMetaFileBitsEx(closed);
    DeleteMetaFile(closed);
    return bits;
}

TEST(MetafilePages, ComeFromBothKindsOfMetafiles) {
    const TestFolder folder;
    const struct {
        // The capitals check that the case of the extension doesn't matter.
        const char* name;
        std::vector<uint8_t> bits;
    } files[] = {{"/new.EMF", drawnNow()}, {"/old.wmf", drawnLongAgo()}};
    for (const auto& [name, bits] : files) {
        const std::string path = folder.path + name;
        ASSERT_TRUE(replaceFile(path, asText(bits)));
        EXPECT_TRUE(FilePages::canRead(*drawingFormatOf(path)));
        const auto file = readMetafile(path);
        ASSERT_TRUE(file) << name << file.error().text;
        ASSERT_EQ(file->pages.size(), 1u);
        const GraphicPage& page = file->pages[0];
        EXPECT_NEAR(page.box.width() / double(page.unitsPerInch), 1, 0.02) << name;
        EXPECT_NEAR(page.box.height() / double(page.unitsPerInch), 0.5, 0.02) << name;
        RECT bounds;
        GetEnhMetaFileFrame(page.picture, nullptr, &bounds);
        // Rectangle() leaves out its right edge, so the pixels run from 0 to 95.
        EXPECT_NEAR(bounds.width(), 95, 2) << name;
        EXPECT_TRUE(file->messages.empty()) << name;

        ASSERT_TRUE(replaceFile(path, asText(bits).substr(0, bits.size() - 4)));
        const auto cut = readMetafile(path);
        ASSERT_TRUE(cut) << name << cut.error().text;
        EXPECT_EQ(cut->messages.size(), 1u) << name << " shows what is there, and says that it isn't all";

        // Twelve bytes are less than the header of either format.
        ASSERT_TRUE(replaceFile(path, asText(bits).substr(0, 12)));
        const auto damaged = readMetafile(path);
        ASSERT_FALSE(damaged) << name;
        EXPECT_EQ(damaged.error().code, damagedMetafile);
    }
}
} // namespace
