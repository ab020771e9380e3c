/*
 * Checks listing, lookup, limits and damage of ZIP archives, and the exact layout of a drawing's
 * preview. The fixtures have a relative path, so the tests need the folder that contains "common"
 * as the working directory. Changed archives are written to the cache folder.
 */
#include "common/packing/zip_archive.h"

#include <gmock/gmock.h>

#include <cstring>

#include "common/packing/drawing_preview.h"
#include "platform/base/file.h"
#include "platform/base/replace_file.h"

using testing::ElementsAre;

namespace {
const std::string fixtures = "common/packing/fixtures/zip_archive_fuzz/";

TEST(ZipArchive, ReadsMembersWithoutRegardToCase) {
    auto archive = ZipArchive::open(fixtures + "skin.zip");
    ASSERT_TRUE(archive);
    std::vector<std::string> names;
    for (const ZipMember& member : archive->members())
        names.push_back(member.name);
    // The archive also contains "../outside.txt" and "/absolute.txt".
    EXPECT_THAT(names, ElementsAre("Skin.ini", "images/", "images/\u017elu\u0165.txt", "images/back.txt"));
    const ZipMember* member = archive->find("SKIN.INI");
    ASSERT_TRUE(member);
    EXPECT_EQ(member->size, 300000u);
    EXPECT_EQ(archive->read(*member).valueOr(""), std::string(300000, 's'));
    // Stops after 10 of 300000 bytes, so this read doesn't verify the checksum.
    EXPECT_EQ(archive->read(*member, 10).valueOr(""), "ssssssssss");
    EXPECT_EQ(archive->read(*archive->find("images/\u017dLU\u0164.txt")).valueOr(""), "yellow");
    EXPECT_FALSE(archive->find("missing"));
}

TEST(ZipArchive, TellsDamage) {
    auto bytes = readTextFile(fixtures + "stored.zip");
    ASSERT_TRUE(bytes);
    // The replacement has the same length, so sizes and positions still fit and only the checksum
    // is wrong.
    bytes->replace(bytes->find("content"), 7, "c0ntent");
    std::string path = cacheFolder() + "/damaged.zip";
    ASSERT_TRUE(replaceFile(path, *bytes));
    auto archive = ZipArchive::open(path);
    ASSERT_TRUE(archive);
    EXPECT_EQ(archive->read(archive->members()[0]).error().code, ZipArchive::damagedContent);
    // A ZIP file ends with the list of its members, so the first half can't be opened.
    ASSERT_TRUE(replaceFile(path, bytes->substr(0, bytes->size() / 2)));
    EXPECT_FALSE(ZipArchive::open(path));
    EXPECT_FALSE(ZipArchive::open(path + "missing"));
}

TEST(DrawingPreview, IsAPackedBitmap) {
    HGLOBAL block = Kmf40_LoadPreviewData((fixtures + "drawing.zip").c_str());
    ASSERT_TRUE(block);
    // 3 x 2 pixels of 8 bits; the file has a gap of 6 bytes before its rows.
    EXPECT_EQ(GlobalSize(block), 40u + 2 * 4 + 2 * 4);
    BlockLock<uint8_t> bitmap(block);
    EXPECT_EQ(std::memcmp(bitmap.get() + 48, "\1\0\1\0\0\1\0\0", 8), 0);
    GlobalFree(block);
    for (const char* other : {"skin.zip", "missing.zip"})
        EXPECT_EQ(Kmf40_LoadPreviewData((fixtures + other).c_str()), nullptr);
    EXPECT_EQ(Kmf40_LoadPreviewData(nullptr), nullptr);
}
} // namespace
