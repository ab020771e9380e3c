// The properties of a font that its name tells: "Swiss:Helvetica Bold Oblique" is a bold, slanted Helvetica without
// serifs. Programs write such names in many ways, so bestFont() compares them by sound and by class.
#pragma once

#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "platform/graphics/text.h"

struct FontClass {
    enum Family { Unknown, Modern, Inscript, BlackLetter, Roman, Swiss, Script, Ornamental, Symbol, Stroke };
    int family = Unknown;
    int weight = 5; // 1 to 9; 7 is bold
    int width = 5;  // 1 condensed to 9 expanded
    int slant = 1;  // 2 italic
    std::string name;
    bool operator==(const FontClass&) const = default;
};

FontClass classifyFont(std::string_view name);
std::string soundOf(std::string_view name); // equal for names that are pronounced alike

struct FontMatch {
    size_t index = 0;
    int score = 0x7FFF; // 0: the same font. Of equal scores, the first font wins
};
FontMatch bestFont(std::string_view name, std::span<const FontClass> candidates);

// Everything except the height. Decoration: bits 0 and 1 underline, 2 and 3 strike out.
LOGFONT realizeFont(const FontClass& font, int decoration = 0);

// One font for each installed family, at most 64.
std::vector<FontClass> displayFonts();

constexpr double capitalHeight = 0.727; // in parts of the em
