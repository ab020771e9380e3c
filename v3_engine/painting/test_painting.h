// For tests: paints pages of old drawings with this engine.
#pragma once

#include <gtest/gtest.h>

#include "common/drawing/mapper.h"
#include "drawing/geometry/matrix.h"
#include "drawing/painting/canvas.h"
#include "v3_engine/document/document.h"
#include "v3_engine/painting/painter.h"

// Paints the objects layer by layer, in stored order, so later ones cover earlier ones. A failed
// ASSERT only leaves this function; the calling test goes on.
inline void paintObjects(const CV3DocData& drawing, HDC dc, double zoom, const DrawDevice& device,
                         CV3Painter::Look look = CV3Painter::Look::own) {
    const RECT& page = drawing.GetMeasure().page;
    // Moves the upper left corner of the page to 0, 0: at zoom 0.5 and a left edge of 1000, x =
    // 3000 lands at 1000.
    const tagTRANSFORMMATRIX2D matrix = {zoom, 0, 0, zoom, -page.left * zoom, -page.top * zoom};
    Holder<IVnxMapper> mapper;
    Holder<IVnxDrawContext> context;
    ASSERT_EQ(KmfCreateMapper(mapper.out(), &matrix), S_OK);
    ASSERT_EQ(KmfCreateDrawContext(context.out(), dc, mapper.get(), nullptr, &device), S_OK);
    CV3Painter painter(*context, page, look);
    for (const auto& layer : (*drawing.pages.GetAt(1))->layers)
        for (const auto& object : (*layer)->objects)
            painter.Paint(*object->object);
}
