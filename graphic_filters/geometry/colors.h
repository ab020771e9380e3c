// Colours of operations as pixels have them, and the ways in which files may change them.
#pragma once

#include <array>
#include <span>

#include "graphic_filters/driver_support/operation.h"

using Palette = std::array<COLORREF, 256>;

// Indices count modulo the table's 256 places; those that it lacks are black.
COLORREF rgbOf(const ColorValue& color, std::span<const ColorValue> table);

// The values stand in profile files, and are the ids of the buttons that choose them.
enum class ColorTranslation : int { Normal = 103, Inverse, InverseGraysOnly, GrayScale, InverseGrayScale };
COLORREF translated(COLORREF color, ColorTranslation translation);
ColorValue translated(const ColorValue& color, ColorTranslation translation, std::span<const ColorValue> table);
