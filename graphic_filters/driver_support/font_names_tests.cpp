/*
 * Checks how names are split into classes, which candidate wins with which score, and which keys
 * names are reduced to, all without asking the system for fonts.
 */
#include "graphic_filters/driver_support/font_names.h"

#include <gtest/gtest.h>

TEST(FontNames, tellTheirClass) {
    using namespace std::string_literals;
    struct Case {
        // A std::string, because the case with two-byte characters contains zeros, at which a
        // plain C string would end.
        std::string name;
        FontClass font;
    };
    // The expected values are family, weight, width, slant and the remaining name.
    const Case cases[] = {
        {"Times New Roman Bold Italic", {FontClass::Roman, 7, 5, 2, "Times New Roman"}},
        {"Arial_Bold", {FontClass::Swiss, 7, 5, 1, "Arial_Bold"}},
        {"SWISS:Helvetica", {FontClass::Swiss, 5, 5, 1, "Helvetica"}},
        {"Modern:Courier New Bold Oblique", {FontClass::Modern, 7, 5, 2, "Courier New"}},
        {"[Courier]MODERN:", {FontClass::Modern, 5, 5, 1, "Courier"}},
        {"HERSHEY:", {FontClass::Stroke, 5, 5, 1, "SIMPLEX_ROMAN"}},
        {"B\0o\0l\0d\0"s, {FontClass::Unknown, 7, 5, 1, ""}},
    };
    for (const Case& each : cases) {
        const FontClass font = classifyFont(each.name);
        EXPECT_EQ(font, each.font) << each.name << " is " << font.name << ", " << font.family << ' ' << font.weight;
    }
}

TEST(FontNames, findTheNearest) {
    std::vector<FontClass> fonts;
    for (const char* name : {"Courier", "Helvetica", "Helvetica Bold", "Times Roman", "Symbol", "Garamond"})
        fonts.push_back(classifyFont(name));
    struct Case {
        const char* name;
        size_t index;
        int score;
    };
    // "Helvetica Oblique" differs from Helvetica by one step of slant, which costs 4. Helvetica
    // Bold would cost 12 more for two steps of weight.
    for (const Case& each : {Case{"Swiss:Helvetica Bold", 2, 0}, Case{"Helvetica Oblique", 1, 4},
                             Case{"Garramond", 5, 0}, Case{"Symbol", 4, 0}}) {
        const FontMatch match = bestFont(each.name, fonts);
        EXPECT_EQ(match.index, each.index) << each.name;
        EXPECT_EQ(match.score, each.score) << each.name;
    }
    // With no candidates the initial score remains.
    EXPECT_EQ(bestFont("Arial", {}).score, 0x7FFF);
}

TEST(FontNames, soundAsTheyAreSpoken) {
    // "Knight" loses "gh" before t, then the k before n, and its vowel last. In "Optima" the
    // vowels at both ends survive as underscores.
    for (const auto& [name, key] : {std::pair{"Knight", "nt"},
                                    {"Phoenix", "fnx"},
                                    {"Optima", "_ptm_"},
                                    {"Book Antiqua", "bkntkw_"},
                                    {"Wright", "rt"},
                                    {"", ""}})
        EXPECT_EQ(soundOf(name), key) << name;
}
