// Converts a whole old drawing to records of the drawing library: settings, palettes and named views, then page by
// page.
#pragma once

#include "v3_engine/conversion/conversion.h"

// Called now and then with the completed part, 0 to 1. False: the user has cancelled.
using TellConversion = std::function<bool(float)>;

// Moves the drawing by `position`; {} keeps it in its place on the page. Stops at the first page that the receiver
// refuses, and returns its error.
HRESULT sendDocument(const CV3DocData& document, V3Conversion& to, POINT position, const TellConversion& tell);
