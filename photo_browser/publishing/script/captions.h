// Draws texts in pictures of a script. Templates may write any amount of text in any size, so only the visible part is
// drawn. If the work is stopped (StoppableEffects), it ends early and the result is useless.
#pragma once

#include <string>
#include <vector>

#include "imaging/core/owned_image.h"
#include "platform/graphics/text.h"

struct TextLook {
    LOGFONT font;
    COLORREF color = 0, background = 0, outlineColor = 0;
    int outline = 0; // in pixels
    int flags = 0;   // flags: PictureFlags
};

class Caption {
public:
    Caption(std::string_view text, int width, const TextLook& look);
    SIZE GetSize() const { return size; }
    // If the flags ask for it, everything except the letters and their outline is transparent.
    OwnedImage Draw(const RECT& part) const;

private:
    struct Line {
        std::string text;
        int width;
    };
    struct Piece { // the visible part of a line
        POINT place;
        UINT options; // for ExtTextOut()
        std::string_view text;
    };
    struct Colors {
        COLORREF letters, outline, background;
    };
    void addParagraph(HDC dc, std::string_view text);
    std::vector<Piece> piecesIn(HDC dc, const RECT& part, size_t mostLetters) const;
    OwnedImage draw(const RECT& part, const Colors& colors) const;

    const TextLook look;
    const int outline;
    SIZE size;
    int lineHeight = 1;
    std::vector<Line> lines;
};
