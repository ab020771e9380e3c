// The positions of letters in a text, for carets, selections and clicks. A cluster is the smallest unit that can't be
// divided: usually one character, a letter with its accents, or several characters that share a glyph.
#pragma once

#include <string_view>
#include <vector>

#include "platform/base/types.h"
#include "platform/geometry/outline.h"

struct TextCluster {
    size_t start = 0, end = 0; // byte positions in the text
    int left = 0, right = 0;   // in logical units from the left end of the line
    bool rightToLeft = false;

    int before() const { return rightToLeft ? right : left; } // the position of a caret in front of it
    int behind() const { return rightToLeft ? left : right; }
};

#pragma GCC visibility push(default)

// In the order of the text, which may differ from the order on the line.
std::vector<TextCluster> GetTextClusters(HDC dc, std::string_view text);
// The outline of each of these clusters, joined with its neighbours, as if its left end were at (0, 0). Only for
// upright fonts.
std::vector<Outline> GetClusterOutlines(HDC dc, std::string_view text);
// The number of bytes in the first line if DrawText() breaks the text with DT_WORDBREAK.
size_t GetLineEnd(HDC dc, std::string_view text, int width);

// An invisible character if the text's first letter is Hebrew, Arabic or the like, otherwise nothing. Lines that begin
// with it run from right to left, as sentences should, but not file names.
std::string_view GetReadingMark(std::string_view text);

// Whether letters join, change their order or carry marks, so that they can't be measured or drawn separately.
bool IsShapedText(std::string_view text);

#pragma GCC visibility pop
