/*
 * Checks how KpxGetImageType() weighs a file's name against its content, and that the format table
 * can be walked by index. The first test fills a folder with small files and compares the type of
 * each with an expected one. The second collects the table in a map, which also reveals repeated
 * names.
 */
#include "browser_core/formats.h"

#include <gmock/gmock.h>

#include <fstream>
#include <map>

#include "browser_core/thumbnails/test_commands.h"
#include "browser_core/thumbnails/test_pictures.h"

namespace {
TEST(Formats, FilesAreKnownByNameAndContent) {
    const RunningCore core;
    const TestFolder folder;
    const auto at = [&](const char* name) { return folder.path + "/" + name; };
    savePicture(at("really a png.jpg"), RGB(1, 2, 3), 9, 9, 100);
    readByOthers("convert -size 9x9 xc:red " + at("still.gif") + "; convert -size 9x9 xc:red xc:blue " +
                 at("moves.gif"));
    // All five hold the same text. The media and FLIC types can therefore come from the name
    // alone, while damaged.png shows that a bitmap needs fitting content.
    for (const char* name : {"film.MOV", "sound.mid", "cartoon.fli", "text.txt", "damaged.png"})
        std::ofstream(at(name)) << "something else";
    const std::map<const char*, int> expected = {{"really a png.jpg", KpxBitmap}, {"still.gif", KpxBitmap},
                                                 {"film.MOV", KpxVideo},          {"sound.mid", KpxAudio},
                                                 {"cartoon.fli", KpxFlic},        {"text.txt", KpxNoImage},
                                                 {"damaged.png", KpxNoImage},     {"missing.mov", KpxNoImage}};
    for (const auto& [name, type] : expected)
        EXPECT_EQ(KpxGetImageType(at(name).c_str()), type) << name;
    EXPECT_EQ(KpxGetImageType(folder.path.c_str()), KpxNoImage);
}

TEST(Formats, TheTableNamesEachFormatOnce) {
    const RunningCore core;
    std::map<std::string, uint32_t> table;
    for (int i = 0; i < KpxFormatGetCount(); ++i) {
        uint32_t kind = 0;
        const char* const name = KpxFormatGetInfo(i, &kind);
        // emplace() reports false for a name that is already in the map, so a duplicate fails here
        // and is named.
        EXPECT_TRUE(table.emplace(name, kind).second) << name;
    }
    EXPECT_EQ(table["FLC"], KpxFlicFormat);
    EXPECT_EQ(table["JPEG"], KpxBitmapFormat);
    // The indexes just outside both ends of the table must give null.
    EXPECT_EQ(KpxFormatGetInfo(-1, nullptr), nullptr);
    EXPECT_EQ(KpxFormatGetInfo(KpxFormatGetCount(), nullptr), nullptr);
}
} // namespace
