// Changes the look of whole frame texts.
#pragma once

#include "v3_engine/texts/para_text.h"

void setTextColor(CV3ParaText& text, COLORREF color, const CV3Place* undo); // for all letters
