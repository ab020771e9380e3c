// The fonts for measuring a text and converting it into outlines. Sizes are in document units.
#pragma once

#include <list>
#include <map>

#include "drawing/objects/styled_text.h"
#include "platform/graphics/gdi.h"
#include "platform/graphics/text.h"

class TextFonts {
public:
    struct Font {
        TextLook look;
        HFONT handle;
        double em;
        int ascent, height, leading;    // leading: between two lines
        std::vector<KERNINGPAIR> pairs; // sorted
        int kerning(char32_t first, char32_t second) const;
    };

    TextFonts();
    ~TextFonts();
    TextFonts(const TextFonts&) = delete;
    const Font& find(const TextLook& look); // valid as long as this object exists
    HDC dcFor(const Font& font);

private:
    const HDC dc;
    std::list<Font> fonts;
};
