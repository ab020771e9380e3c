/*
 * Checks the lists and the detection of formats against fixed ids and counts, and the hooks around
 * file accesses. Detection gets small files in a test folder, many of them with a name that
 * contradicts their bytes. The hook tests count calls in shared variables. They set the hooks to
 * null again because these belong to the process and would affect later tests.
 */
#include "imaging/core/formats.h"

#include <fstream>

#include <gtest/gtest.h>

#include "imaging/core/file_sync.h"
#include "platform/base/test_folder.h"

namespace {
using namespace std::string_literals;

TEST(Formats, AreFoundByExtension) {
    EXPECT_EQ(KBLGetFormatFileNDA("/pictures/photo.JPEG"), jpegFormat);
    // TIFF is supported, but this spelling isn't among its extensions. The lookup compares whole
    // extensions, not beginnings.
    EXPECT_EQ(KBLGetFormatFileNDA("archive.tiff"), 0);
    EXPECT_EQ(KBLGetFormatFileNDA("*.bmp"), 0);
    EXPECT_EQ(KBLGetFormatFileExt("*.bmp"), bmpFormat);
    EXPECT_EQ(KBLGetFormatFileNDA(nullptr), 0);
}

TEST(Formats, AreListedForDialogs) {
    KblFormatRecord record;
    EXPECT_EQ(KBLCountImportFormats(), 16);
    EXPECT_EQ(KBLCountExportFormats(), 9);
    // The list is sorted by id with one record a format, so PCX, GIF, TIFF and BMP (10 to 40) come
    // before WPG (50).
    ASSERT_EQ(KBLEnumerateExportFormats(4, &record), 1);
    EXPECT_STREQ(record.extension, ".wpg");
    EXPECT_EQ(KBLEnumerateExportFormats(9, &record), 0);
    EXPECT_EQ(KBLEnumerateImportFormats(-1, &record), 0);
    ASSERT_EQ(KBLGetFormatName(bmpFormat, &record), 1);
    EXPECT_STREQ(record.extension, ".bmp");
    EXPECT_EQ(KBLGetFormatName(1000, &record), 0);
    for (int i = 0; i < 16; ++i) {
        ASSERT_EQ(KBLEnumerateImportFormats(i, &record), 1);
        EXPECT_STRNE(record.name, "") << record.extension;
    }
}

// The first bytes take precedence over the name; for some formats both have to match.
TEST(Formats, AreFoundByContent) {
    const TestFolder folder;
    struct Case {
        const char* name;
        std::string bytes;
        int format;
    };
    // The suffix s keeps the zero bytes, at which a plain literal would end. Ten bytes are enough
    // for detection; the seven of short.bmp aren't.
    const Case cases[] = {
        {"a.jpg", "\x89PNG\r\n\x1A\n\0\0"s, 100},
        {"a.png", "\xFF\xD8\xFF\xE0\0\0\0\0\0\0"s, 90},
        {"a.mac", "\0\0\1\0\0\0\0\0\0\0"s, 60},
        {"b.mac", "MM\0\0\0\0\0\0\0\0"s, 30},
        {"c.mac", "\0\2\0\0\0\0\0\0\0\0"s, 70},
        {"a.pcx", "\x0A\5\1\1\0\0\0\0\0\0"s, 10},
        {"b.pcx", "\x0A\6\1\1\0\0\0\0\0\0"s, 0},
        {"a.tga", "\x0A\5\1\1\0\0\0\0\0\0"s, 80},
        {"a.txt", "\x0A\5\1\1\0\0\0\0\0\0"s, 0},
        {"a.wpg", "\xFFWPC\0\0\0\0\0\0"s, 50},
        {"b.tga", "\xFFWPC\0\0\0\0\0\0"s, 80},
        {"short.bmp", "BM12345"s, 0},
        {"a.bmi", "KavexBMIa1"s, 110},
        {"a.psd", "8BPS\0\1\0\0\0\0"s, 130},
    };
    for (const auto& [name, bytes, format] : cases) {
        const std::string path = folder.path + "/" + name;
        // The temporary stream closes the file at the end of the statement, so the bytes are
        // written before they are examined.
        std::ofstream(path, std::ios::binary) << bytes;
        EXPECT_EQ(KBLGetFormatFile(path.c_str()), format) << name;
    }
    const std::string inside = folder.path + "/container.dat";
    std::ofstream(inside, std::ios::binary) << std::string(100, 'x') << "GIF89a1234";
    EXPECT_EQ(KBLGetFormatFile(inside.c_str()), 0);
    EXPECT_EQ(KBLGetFormatFileOffset(inside.c_str(), 100), gifFormat);
    EXPECT_EQ(KBLGetFormatFileOffset(inside.c_str(), 50), tgaFormat);
    // Only five bytes are left here, so not even the fallback to TGA applies.
    EXPECT_EQ(KBLGetFormatFileOffset(inside.c_str(), 105), 0);
}

// Hooks are plain function pointers, so their lambdas can't capture local counters.
int reads, ends;
TEST(FileSync, BracketsAFileThatIsMissingToo) {
    KblSetFileSyncHandlers([] { ++reads; }, nullptr, [] { ++ends; });
    tagKblFileInfo info;
    EXPECT_EQ(KBLGetInfoFile("/missing/photo.jpg", &info), 0);
    KblSetFileSyncHandlers(nullptr, nullptr, nullptr);
    EXPECT_GE(reads, 1);
    EXPECT_EQ(reads, ends);
}

// With a host that uses a lock, the thread would deadlock with itself.
int writes;
TEST(FileSync, NeverAsksForAFileAloneWhileReading) {
    writes = reads = ends = 0;
    KblSetFileSyncHandlers([] { ++reads; }, [] { ++writes; }, [] { ++ends; });
    {
        FileAccess reading(FileAccess::read);
        // Reported as a second read, with an end of its own.
        FileAccess nested(FileAccess::write);
    }
    EXPECT_EQ(writes, 0);
    {
        FileAccess writing(FileAccess::write);
        FileAccess nested(FileAccess::read);
        // Both ends are from the first block: an access nested in a write calls no hook, neither
        // now nor when it ends.
        EXPECT_EQ(ends, 2);
    }
    KblSetFileSyncHandlers(nullptr, nullptr, nullptr);
    EXPECT_EQ(writes, 1);
    EXPECT_EQ(reads + writes, ends);
}
} // namespace
