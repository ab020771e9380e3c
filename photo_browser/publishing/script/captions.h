// Texts in pictures of a script. Templates may write any amount of text in any size, so what can't be seen isn't drawn.
// Where the work is dropped (StoppableEffects), it ends soon; what comes of it is worth nothing then.
#pragma once

#include <string>
#include <vector>

#include "imaging/core/owned_image.h"
#include "platform/graphics/text.h"

struct TextLook {
    LOGFONT font;
    COLORREF color = 0, background = 0, outlineColor = 0;
    int outline = 0; // its width in pixels
    int flags = 0;   // PictureFlags
};

class Caption {
public:
    Caption(std::string_view text, int width, const TextLook& look);
    SIZE GetSize() const { return size; }
    // Of all but the letters and their outline transparent, when the flags ask for it.
    OwnedImage Draw(const RECT& part) const;

private:
    struct Line {
        std::string text;
        int width;
    };
    struct Piece { // of a line, as far as it is seen
        POINT place;
        UINT options; // of ExtTextOut()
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
