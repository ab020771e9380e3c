// Texts in UTF-8, for objects that keep bytes.
#pragma once

#include <optional>

#include "v3_engine/texts/para_text.h"

// In the code page of the style, whose character set changes when it lacks some letters. Nothing: no set has them all.
std::optional<std::string> toBytes(std::string text, CV3TextStyle& style);

void setTextColor(CV3ParaText& text, COLORREF color); // of all letters
