// Records pages as metafiles. Any painter can be used.
#pragma once

#include "drawing/painting/scene_painter.h"

#pragma GCC visibility push(default)

// Paints the part of the document that `place` maps into the area, like paintScene(). Returns false if it was
// cancelled.
using PaintPlaced = std::function<bool(HDC dc, const PagePlace& place, const RECT& area)>;

// The resolution of the coordinates that RecordMetafile() uses for this area.
int unitsPerInchInMetafile(const RECT& source);

// `source` and `drawn` are in document units. The caller owns the metafile.
HRESULT RecordMetafile(const RECT& source, const PaintPlaced& paint, HMETAFILE* out, SIZE* drawn);
HRESULT RecordEnhMetafile(const RECT& source, const PaintPlaced& paint, HENHMETAFILE* out);

#pragma GCC visibility pop
