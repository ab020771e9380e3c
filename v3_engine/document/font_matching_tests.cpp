/*
 * Checks font matching against the fonts that are really installed, so the machine needs Times New
 * Roman, Arial and TrueType fonts of the roman and modern families. Both tests build a request
 * with fontOf() and compare what comes back with it, including the fields that must stay as they
 * were.
 */
#include "v3_engine/document/font_matching.h"

#include <gtest/gtest.h>

#include "platform/graphics/gdi.h"

namespace {
constexpr BYTE easternEurope = 238, roman = 0x10, modern = 0x30, familyBits = 0xF0;

LOGFONT fontOf(const std::string& face, BYTE family = 0) {
    LOGFONT font;
    font.lfHeight = 36;
    font.lfCharSet = easternEurope;
    font.lfPitchAndFamily = family;
    font.lfFaceName = face;
    return font;
}
} // namespace

TEST(FontMatching, missingFacesGetOneOfTheirFamily) {
    LOGFONT font = fontOf("times new roman");
    EXPECT_TRUE(MatchFontFace(&font, true));
    // The name is found regardless of case and takes the spelling of the installed font.
    EXPECT_EQ(font.lfFaceName, "Times New Roman");
    EXPECT_EQ(font.lfPitchAndFamily & familyBits, roman);

    for (const BYTE family : {roman, modern}) {
        const LOGFONT missing = fontOf("No such face", family | 2);
        // Each round starts again from the missing font, since the last call has put a substitute
        // in its place.
        font = missing;
        // True means that no substitute was taken, not that the font exists.
        EXPECT_TRUE(MatchFontFace(&font, false));
        EXPECT_EQ(font, missing);
        EXPECT_FALSE(MatchFontFace(&font, true));
        EXPECT_NE(font.lfFaceName, missing.lfFaceName);
        EXPECT_EQ(font.lfPitchAndFamily & familyBits, family);
        EXPECT_EQ(font.lfCharSet, easternEurope);
        EXPECT_TRUE(MatchFontFace(&font, false)); // it is installed
    }
}

TEST(FontMatching, fontsAreMadeByName) {
    LOGFONT interface;
    GetFontInfo(GetInterfaceFont(), &interface);
    for (const auto& [name, expected] : {std::pair<std::string, std::string>("Arial", "Arial"),
                                         {"No such face", interface.lfFaceName},
                                         {"", interface.lfFaceName}}) {
        const HFONT font = CreateFontByName(fontOf(name));
        LOGFONT made;
        ASSERT_TRUE(GetFontInfo(font, &made));
        EXPECT_EQ(made.lfFaceName, expected);
        // The height comes from the request even where the interface's font supplies the name.
        EXPECT_EQ(made.lfHeight, 36);
        DeleteObject(font);
    }
}
