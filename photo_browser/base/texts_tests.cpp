// Tests of formatting sizes, expanding templates, and small readers.
#include <gtest/gtest.h>

#include "interface/geometry.h"
#include "interface/lines_and_frames.h"
#include "photo_browser/base/info_template.h"
#include "photo_browser/base/ini_readers.h"
#include "photo_browser/base/test_program.h"
#include "platform/base/replace_file.h"
#include "platform/base/test_folder.h"
#include "platform/classes/device_contexts.h"
#include "platform/graphics/text.h"
#include "platform/shell/size_text.h"

namespace {
// Each test gets a new fixture. The folder is destroyed before the program object, since members
// are destroyed in reverse order.
struct Texts : testing::Test {
    TestProgram program;
    TestFolder folder;
};
} // namespace

TEST_F(Texts, SizesAreShort) {
    // The expected values fix the rounding. 1024 bytes are still written as bytes, and 2047 bytes,
    // almost 2 kB, give 1.9. From 10 kB on there are no decimals: 10752 is exactly 10.5 kB and
    // gives 10, while 10854, about 10.6 kB, gives 11. Gigabytes are the largest unit here, so 5000
    // GB stay as they are.
    const std::pair<int64_t, const char*> cases[] = {
        {0, "0 bytes"},   {1024, "1024 bytes"},      {1536, "1.4 kB"},    {2047, "1.9 kB"},          {10752, "10 kB"},
        {10854, "11 kB"}, {5 * 1024 * 1024, "5 MB"}, {6ll << 30, "6 GB"}, {5000ll << 30, "5000 GB"},
    };
    for (const auto& [size, text] : cases)
        EXPECT_EQ(FormatFileSize(size), text);
    EXPECT_EQ(FormatByteCountGrouped(25795379), "25 795 379 bytes");
    // This number doesn't fit into 32 bits, so the size must stay 64 bits wide all the way.
    EXPECT_EQ(FormatByteCountGrouped(5000000000), "5 000 000 000 bytes");
    EXPECT_EQ(FormatByteCountGrouped(100), "100 bytes");
}

TEST_F(Texts, PicturesFillTheirPlaces) {
    // The ending has mixed case, so that {EXT} has to change it to "JPG".
    const std::string file = folder.path + "/lake.Jpg";
    // Needs ImageMagick and exiftool on the search path. The "#" after a tag makes exiftool take
    // the raw number instead of a printed text.
    const std::string make = "convert -size 60x40 gradient: " + file +
                             " && exiftool -q -overwrite_original -Artist=Anna " +
                             "-ExposureTime=1/250 -FNumber=8 -FocalLength=35 -ISO=200 -EXIF:Flash#=1 " +
                             "-ImageDescription='Dawn light' " + file;
    // Every later check reads this picture, so the test ends here if it couldn't be made.
    ASSERT_EQ(std::system(make.c_str()), 0);
    // A doubled brace stands for a single one and takes away the meaning of the name behind it, so
    // "{{NAME}" comes out as "{NAME}". The picture has no keywords, so {K} adds nothing after the
    // title.
    const std::pair<const char*, const char*> cases[] = {
        {"{name}.{EXT}", "lake.JPG"},
        {"{{NAME}", "{NAME}"},
        {"{W} x {H} x {BPP}, {IS}", "60 x 40 x 8, 2.3 kB"},
        {"{ET} f/{F} {FL} ISO {ISO}, flash: {FLASH}", "1/250 s f/8.00 35.00 mm ISO 200, flash: Fired"},
        {"{A}: {T}{K}", "Anna: Dawn light"},
        {"{AUD}", "No"},
        {"{PAGE} {NAME", "<PAGE> "}, // a name for the callback, and a placeholder without an end
    };
    // The brackets show in the result which names were passed on to the callback.
    const auto callback = [](std::string_view name) { return "<" + std::string(name) + ">"; };
    for (const auto& [text, expected] : cases)
        EXPECT_EQ(ExpandInfoTemplate(file, {text}, InfoTokens::anyCase, callback)[0], expected);
    // With lower case tokens, {NAME} isn't a known name any more and goes to the callback.
    EXPECT_EQ(ExpandInfoTemplate(file, {"{name} {NAME}"}, InfoTokens::lowerCase, callback)[0], "lake <NAME>");
    // An empty path gives an empty name instead of a failure, and each text has its own result in
    // the same order.
    EXPECT_EQ(ExpandInfoTemplate("", {"{NAME}", "{{"}), (std::vector<std::string>{"", "{"}));

    // The spaces at the end are part of the case: the text must be recognized in spite of them.
    const std::string named = "exiftool -q -overwrite_original -ImageDescription='OLYMPUS DIGITAL CAMERA    ' " + file;
    ASSERT_EQ(std::system(named.c_str()), 0);
    EXPECT_EQ(ExpandInfoTemplate(file, {"{T}"})[0], "") << "the camera's name is no title";
    // Removes all metadata and writes the flash again in the same run, so that it is the only
    // camera value left.
    ASSERT_EQ(std::system(("exiftool -q -overwrite_original -all= -EXIF:Flash#=1 " + file).c_str()), 0);
    EXPECT_EQ(ExpandInfoTemplate(file, {"{FLASH}"})[0], "Fired") << "known without any other camera data";
}

TEST_F(Texts, IniReadersTakeNamesExactly) {
    const std::string file = folder.path + "/version.txt";
    // The first two section names differ only in case, so a reader that ignored case would find
    // the wrong section.
    ASSERT_TRUE(replaceFile(file, "[news]\r\nVersion=1\r\n[News]\r\nText=a=b\r\nEmpty=\r\n[Later]\r\nDate=12x\r\n"));
    EXPECT_EQ(IniFileReadSection("News", file), "Text=a=b\r\nEmpty=\r\n");
    // Only the first equals sign separates the key from its value.
    EXPECT_EQ(IniFileReadString("News", "Text", "-", file), "a=b");
    EXPECT_EQ(IniFileReadString("News", "text", "-", file), "-");
    EXPECT_EQ(IniFileReadString("News", "Version", "-", file), "-"); // this key is before the section
    // The next header doesn't stop this search, and "12x" gives the digits before the x.
    EXPECT_EQ(IniFileReadInt("News", "Date", 7, file), 12);          // this key is in a later section
    // An empty value counts like a missing one and gives the default, not 0.
    EXPECT_EQ(IniFileReadInt("News", "Empty", 7, file), 7);
    EXPECT_EQ(IniFileReadString("News", "Text", "-", folder.path + "/gone"), "-");
}

TEST_F(Texts, LongNamesEndInDots) {
    const CClientDC dc(nullptr);
    // The font must be selected before anything is measured, since the extent depends on it.
    const Selected font(dc, GetInterfaceFont());
    const std::string whole = "Příliš žluťoučký kůň.jpg";
    SIZE size;
    GetTextExtentPoint(dc, whole, &size);
    // Tries every width up to one pixel more than the whole text needs. At size.cx the text must
    // still be shortened, since it has to be narrower than the width, so only the last round may
    // keep it whole.
    for (int width = 0; width <= size.cx + 1; ++width) {
        // DrawTextEllipsis changes its argument, so each round needs a new copy.
        std::string text = whole;
        DrawTextEllipsis(dc, text, width);
        SIZE shown;
        GetTextExtentPoint(dc, text, &shown);
        EXPECT_TRUE(text.empty() || shown.cx < width) << width;
        EXPECT_TRUE(text.empty() || text == whole || text.ends_with("...")) << text;
    }
}

TEST(Geometry, ContentFitsIntoItsPlace) {
    struct Case {
        SIZE content;
        bool always;
        RECT expected;
    };
    const RECT room{10, 10, 110, 60};
    // The room is 100 x 50. 400 x 100 shrinks to 100 x 25, and half of the 25 spare pixels,
    // rounded down, puts the top at 10 + 12 = 22. 50 x 30 fits, so it keeps its size and is
    // centred. 9000 x 3 would become lower than a pixel, but a height of 1 is kept.
    for (const Case& each : {Case{{200, 100}, false, room},
                             {{50, 30}, false, {35, 20, 85, 50}},
                             {{50, 50}, true, {35, 10, 85, 60}},
                             {{400, 100}, false, {10, 22, 110, 47}},
                             {{9000, 3}, false, {10, 34, 110, 35}},
                             {{100, 50}, false, room}}) {
        RECT rect = room;
        FitSizeInRect(rect, each.content.cx, each.content.cy, each.always);
        EXPECT_EQ(rect.left, each.expected.left) << each.content.cx;
        EXPECT_EQ(rect.top, each.expected.top) << each.content.cx;
        EXPECT_EQ(rect.right, each.expected.right) << each.content.cx;
        EXPECT_EQ(rect.bottom, each.expected.bottom) << each.content.cx;
    }
    // The tip is at (10, 10) and the notch at (4, 10). At y = 10 the inside therefore reaches from
    // x = 4 to 10.
    const POINT arrow[] = {{0, 0}, {10, 10}, {0, 20}, {4, 10}};
    EXPECT_TRUE(PtInPolygon(arrow, {6, 10}));
    EXPECT_FALSE(PtInPolygon(arrow, {2, 10})); // in the notch of the arrow
    EXPECT_FALSE(PtInPolygon({}, {0, 0}));
}
