// A whole old drawing on its way into the drawing library: settings, palettes and named views, then page by page.
#pragma once

#include "v3_engine/conversion/conversion.h"

// False: the user has had enough.
using TellConversion = std::function<bool(float)>; // the part that is done, now and then

// The origin of the conversion follows from where the drawing is to come; {} leaves it in its place on the page. The
// first page that isn't taken ends it, with the receiver's answer.
HRESULT sendDocument(const CV3DocData& document, V3Conversion& to, POINT position, const TellConversion& tell);
