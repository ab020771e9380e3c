// Where the letters of a text stand, for carets, selections and clicks. A cluster is what can't be taken apart: mostly
// one character, or a letter with its accents, or several that share a sign.
#pragma once

#include <string_view>
#include <vector>

#include "platform/base/types.h"

struct TextCluster {
    size_t start = 0, end = 0; // bytes of the text
    int left = 0, right = 0;   // logical units from the line's left end
    bool rightToLeft = false;

    int before() const { return rightToLeft ? right : left; } // where a caret in front of it stands
    int behind() const { return rightToLeft ? left : right; }
};

#pragma GCC visibility push(default)

// In the text's order, which isn't always the order on the line.
std::vector<TextCluster> GetTextClusters(HDC dc, std::string_view text);
// How many bytes stand in the first line, as DrawText() breaks them with DT_WORDBREAK.
size_t GetLineEnd(HDC dc, std::string_view text, int width);

// Whether letters join, change places or carry marks, so that none of them can be measured or drawn by itself.
bool IsShapedText(std::string_view text);

#pragma GCC visibility pop
