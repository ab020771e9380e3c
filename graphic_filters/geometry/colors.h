// Converts the colours of operations to pixels, and changes them according to the user's settings.
#pragma once

#include <array>
#include <span>

#include "graphic_filters/driver_support/operation.h"

using Palette = std::array<COLORREF, 256>;

// Indices are taken modulo 256. Missing entries of the table are black.
COLORREF rgbOf(const ColorValue& color, std::span<const ColorValue> table);

// The values are stored in profile files, and are the ids of the buttons in the profile dialogs.
enum class ColorTranslation : int { Normal = 103, Inverse, InverseGraysOnly, GrayScale, InverseGrayScale };
COLORREF translated(COLORREF color, ColorTranslation translation);
ColorValue translated(const ColorValue& color, ColorTranslation translation, std::span<const ColorValue> table);
