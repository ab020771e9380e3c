// Pages as metafiles, whoever paints them.
#pragma once

#include "drawing/painting/scene_painter.h"

#pragma GCC visibility push(default)

// Paints what the place says into the area, as paintScene() does. False: it was stopped.
using PaintPlaced = std::function<bool(HDC dc, const PagePlace& place, const RECT& area)>;

// The source is in document units, as is what was drawn. The metafile is the caller's.
HRESULT RecordMetafile(const RECT& source, const PaintPlaced& paint, HMETAFILE* out, SIZE* drawn);
HRESULT RecordEnhMetafile(const RECT& source, const PaintPlaced& paint, HENHMETAFILE* out);

#pragma GCC visibility pop
