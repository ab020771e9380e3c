/*
 * Checks how a palette orders, converts, saves and reads its colours. GoogleTest builds the
 * fixture anew for each test, so folder and palette are never shared. colors() turns a palette
 * into one string, so a single comparison covers order, values and names. The file tests load into
 * a second palette, which can't have kept anything from the first.
 */
#include "drawing/services/palette.h"

#include <gtest/gtest.h>

#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/base/replace_file.h"
#include "platform/base/test_folder.h"

namespace {
struct Palettes : testing::Test {
    std::string write(const char* name, std::string_view content) const {
        const std::string file = path::join(folder.path, name);
        EXPECT_TRUE(replaceFile(file, content));
        return file;
    }
    // Ends each entry with a semicolon, so an unnamed colour still shows its place and an empty
    // palette gives an empty text.
    static std::string colors(CKWPalette& palette) {
        std::string text;
        for (uint32_t i = 0; i < palette.GetCount(); ++i)
            text += palette.GetColor(i)->GetColorString() + ";";
        return text;
    }
    TestFolder folder;
    CKWPalette palette;
};

TEST_F(Palettes, KeepTheirOrderAndModel) {
    const CColor gray(ColorModel::hsb, CColor::HSB(0, 0, 50), "Gray");
    palette.AddColor(&gray);
    EXPECT_EQ(gray.GetType(), ColorModel::hsb);
    // Index 5 lies behind the only entry, so this colour goes to the end; index 0 puts the next
    // one before the gray.
    palette.InsertColor(5, new CColor(RGB(1, 1, 1)));
    palette.InsertColor(0, new CColor(RGB(2, 2, 2)));
    EXPECT_EQ(colors(palette), "R:2,G:2,B:2,;R:127,G:127,B:127,Gray;R:1,G:1,B:1,;");
    palette.DeleteColor(1);
    // An index past the end must leave the two remaining entries alone.
    palette.DeleteColor(9);
    palette.SetColorsToDeleted(); // has no effect on entries that aren't palette colours
    EXPECT_EQ(colors(palette), "R:2,G:2,B:2,;R:1,G:1,B:1,;");
    EXPECT_EQ(palette.GetColor(2), nullptr);
}

TEST_F(Palettes, AreSavedAndLoaded) {
    palette.Create(" Warm \"ones\" ", ColorModel::cmyk, true);
    // The palette's model wins over the colour's: RGB red is read back as M:100,Y:100 and black as
    // K:100. The line break in the name comes back as a space.
    const CColor red(ColorModel::rgb, RGB(255, 0, 0), "Red\nand hot "), none(ColorModel::rgb, 0);
    palette.AddColor(&red);
    palette.AddColor(&none);
    const std::string file = path::join(folder.path, "warm.pal");
    ASSERT_TRUE(palette.SaveToFile(file));
    EXPECT_TRUE(readTextFile(file)->starts_with("[Palette]"));

    CKWPalette loaded;
    ASSERT_TRUE(loaded.LoadFromFile(file));
    EXPECT_EQ(loaded.GetName(), palette.GetName());
    EXPECT_EQ(loaded.GetType(), ColorModel::cmyk);
    EXPECT_EQ(colors(loaded), "C:0,M:100,Y:100,K:0,Red and hot ;C:0,M:0,Y:0,K:100,;");
    EXPECT_FALSE(palette.SaveToFile("/no/such/folder/warm.pal"));
}

TEST_F(Palettes, LoadWhatOtherProgramsWrote) {
    // Without `colors` a case checks just that loading succeeds and the count stays in range.
    // Literals with zero bytes carry their length, as a string_view made from a plain literal
    // would end at the first zero.
    const struct {
        const char* name;
        std::string_view content;
        const char* title;
        const char* colors;
    } cases[] = {
        {"short.pal", "[Palette]\r\nName=Short\r\nType=RGB\r\nItems=      3\r\n[Colors]\r\n0=R:9,G:8,B:7,\r\n", "Short",
         "R:9,G:8,B:7,;R:0,G:0,B:0,Black;R:0,G:0,B:0,Black;"},
        {"indented.pal", "[Palette]\nName=In\nItems=2\n[colors]\n0=R:1,G:1,B:1,a\n      1=R:2,G:2,B:2,b\n", "In",
         "R:1,G:1,B:1,a;R:2,G:2,B:2,b;"},
        {"empty.pal", "[Palette]\nName=None\nType=HSB\nItems=       \n", "None", ""},
        {"old.pal",
         "[Palette]\nName=\xE8"
         "ern\xE1\nItems=-5\n",
         "", nullptr},
        {"marked.pal", "\xEF\xBB\xBF[Palette]\nName=Marked\nItems=1\n[Colors]\n0=R:1,G:1,B:1,a\n", "Marked",
         "R:1,G:1,B:1,a;"},
        {"wide.pal", std::string_view("\xFF\xFE[\0P\0a\0l\0e\0t\0t\0e\0]\0\n\0N\0a\0m\0e\0=\0W\0\n\0", 36), "W", ""},
        {"plain.act", std::string_view("\xFF\0\0\0\0\xFF\0\0\1\2", 10), "plain", "R:255,G:0,B:0,;R:0,G:255,B:0,;"},
    };
    for (const auto& test : cases) {
        CKWPalette loaded;
        ASSERT_TRUE(loaded.LoadFromFile(write(test.name, test.content))) << test.name;
        if (test.colors) {
            EXPECT_EQ(loaded.GetName(), test.title);
            EXPECT_EQ(colors(loaded), test.colors) << test.name;
        }
        // Items=-5 must not turn into a huge unsigned count.
        EXPECT_LE(loaded.GetCount(), 65536u);
    }
    EXPECT_FALSE(palette.LoadFromFile(path::join(folder.path, "missing.pal")));
    EXPECT_EQ(palette.GetName(), "noname");
}
} // namespace
