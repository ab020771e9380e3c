// Draws the name in a thumbnail cell.
#pragma once

#include <string>

#include "platform/graphics/gdi.h"
#include "platform/windows/style.h"

struct LabelState {
    Style::Selection selection = Style::Selection::None;
    bool focused = false;
    COLORREF color = 0; // text colour while it isn't selected
};
void DrawLabel(HDC dc, const RECT& place, std::string text, const LabelState& state);

// Keeps the beginning and the last characters of the extension: "Mountain we...jpg". Returns "" if not even these fit.
std::string ShortenLabel(HDC dc, std::string text, int width);
