// How texts in frames look, as a whole.
#pragma once

#include "v3_engine/texts/para_text.h"

void setTextColor(CV3ParaText& text, COLORREF color, const CV3Place* undo); // of all letters
