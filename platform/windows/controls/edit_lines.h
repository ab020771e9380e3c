// Where the characters of a field stand: its lines, and the way between positions in the text and pixels.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "platform/base/types.h"

class EditLines {
public:
    struct Line {
        size_t start, end; // without its line end
    };

    // wrapWidth 0: lines end only where the text says so. A password character stands for each character.
    void layOut(std::string_view text, HFONT font, bool multiLine, int wrapWidth, char32_t passwordCharacter);

    const std::vector<Line>& all() const { return lines; }
    int lineHeight() const { return height; }
    size_t lineOf(size_t position) const;
    int x(size_t position) const; // from the start of its line
    int width(size_t line) const;
    size_t positionAt(size_t line, int x) const; // the nearest border
    std::string shown(size_t from, size_t to) const;

private:
    void addWrapped(size_t start, size_t end, int wrapWidth);
    std::string text;
    std::vector<Line> lines;
    HFONT font = nullptr;
    char32_t password = 0;
    int height = 0;
};
