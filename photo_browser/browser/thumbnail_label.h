// The name in a thumbnail cell.
#pragma once

#include <string>

#include "platform/graphics/gdi.h"

struct LabelState {
    bool selected = false, focused = false;
    COLORREF color = 0; // while it isn't selected
};
void DrawLabel(HDC dc, const RECT& place, std::string text, const LabelState& state);

// Keeps the beginning and the file's ending: "Mountain we...jpg". "" when not even the end fits.
std::string ShortenLabel(HDC dc, std::string text, int width);
