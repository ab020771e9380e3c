// The fonts of a text while it is measured and turned into outlines, at sizes in document units.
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
        int ascent, height, leading;    // the last one between lines
        std::vector<KERNINGPAIR> pairs; // sorted
        int kerning(char32_t first, char32_t second) const;
    };

    TextFonts();
    ~TextFonts();
    TextFonts(const TextFonts&) = delete;
    const Font& find(const TextLook& look); // lives as long as this
    HDC dcFor(const Font& font);

private:
    const HDC dc;
    std::list<Font> fonts;
};
