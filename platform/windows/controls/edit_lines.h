// Where the characters of a field stand: its lines, and the way between positions in the text and pixels.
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

    // wrapWidth 0: lines end only where the text says so. A password character stands for each character.
    void layOut(std::string_view text, HFONT font, bool multiLine, int wrapWidth, char32_t passwordCharacter);

    const std::vector<Line>& all() const { return lines; }
    int lineHeight() const { return height; }
    size_t lineOf(size_t position) const;
    int x(size_t position) const; // from the start of its line
    int width(size_t line) const;
    size_t positionAt(size_t line, int x) const; // the nearest place for a caret
    // The parts of a line that a selection covers, as pairs of left and right: one, or several where directions mix.
    std::vector<std::pair<int, int>> spans(size_t line, size_t from, size_t to) const;

    // Carets never stand inside letters that can't be parted: the nearest border of those around the position.
    enum class Side { Before, Behind };
    size_t border(size_t position, Side side) const;
    // One step to the left or right as the eye sees it. Nothing where the line reads from left to right all along, so
    // that the text's own order does.
    std::optional<size_t> beside(size_t position, Side side) const;
    std::string shown(size_t from, size_t to) const;

private:
    std::vector<TextCluster> clusters(size_t line) const; // in positions of the text
    size_t keepLines(std::string_view newText);
    void addWrapped(size_t start, size_t end, int wrapWidth);
    std::string text;
    std::vector<Line> lines;
    HFONT font = nullptr;
    char32_t password = 0;
    int height = 0, wrapped = 0;
};
