// Draws the marks of the selection: a frame with handles, and a mark on each object. Drawing them again removes them.
#pragma once

#include "platform/graphics/gdi.h"
#include "v3_engine/document/document_data.h"
#include "v3_engine/geometry/mapper.h"

void drawSelection(HDC dc, const CV3Mapper& mapper, const CV3DocData& document, const CV3PageNode& page);
