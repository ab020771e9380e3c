// The layout of a field's text: its lines, and the conversion between positions in the text and pixels.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "platform/graphics/text_clusters.h"

class EditLines {
public:
    struct Line {
        size_t start, end; // without its line end
    };

    // With wrapWidth 0, lines end only at the text's own line ends. passwordCharacter replaces each character.
    void layOut(std::string_view text, HFONT font, bool multiLine, int wrapWidth, char32_t passwordCharacter);

    const std::vector<Line>& all() const { return lines; }
    int lineHeight() const { return height; }
    size_t lineOf(size_t position) const;
    int x(size_t position) const; // from the start of its line
    int width(size_t line) const;
    size_t positionAt(size_t line, int x) const; // the nearest position where a caret can stand
    // The areas of a line that a selection covers, as pairs of left and right. There are several if the line mixes both
    // writing directions.
    std::vector<std::pair<int, int>> spans(size_t line, size_t from, size_t to) const;

    // Moves a position that lies inside of an indivisible group of letters to the border before or behind the group.
    enum class Side { Before, Behind };
    size_t border(size_t position, Side side) const;
    // The position one step to the left or right on the screen. Empty if the line runs only from left to right, since
    // then the order of the text is sufficient.
    std::optional<size_t> beside(size_t position, Side side) const;
    std::string shown(size_t from, size_t to) const;

private:
    std::vector<TextCluster> clusters(size_t line) const; // with positions in the whole text
    size_t keepLines(std::string_view newText);
    void addWrapped(size_t start, size_t end, int wrapWidth);
    std::string text;
    std::vector<Line> lines;
    HFONT font = nullptr;
    char32_t password = 0;
    int height = 0, wrapped = 0;
};
