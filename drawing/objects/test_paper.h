// A bitmap to draw on, for tests.
#pragma once

#include <gtest/gtest.h>

#include "common/drawing/draw_device.h"
#include "common/drawing/mapper.h"
#include "drawing/geometry/matrix.h"
#include "drawing/painting/draw_context.h"
#include "platform/classes/device_contexts.h"
#include "platform/graphics/pixels.h"

// A white sheet of 3 by 2 centimetres.
struct Paper {
    Paper() {
        // A pixel is 100 units wide, so the 300 by 200 pixels show 30000 by 20000 units.
        const tagTRANSFORMMATRIX2D toPixels = {0.01, 0, 0, 0.01, 0, 0};
        const DrawDevice screen;
        EXPECT_EQ(KmfCreateMapper(mapper.out(), &toPixels), S_OK);
        EXPECT_EQ(KmfCreateDrawContext(context.out(), dc, mapper.get(), nullptr, &screen), S_OK);
        clean();
    }
    void clean() { FillSolidRect(dc, {0, 0, size.cx, size.cy}, RGB(255, 255, 255)); }
    // Copies the bytes, so a test can keep the result, draw again and compare both strings.
    std::string pixels() const {
        const Pixels shown = pixelsOfBitmap(dc.bitmap);
        return std::string(reinterpret_cast<const char*>(shown->bits), shown->byteCount());
    }
    static constexpr SIZE size = {300, 200};
    // Declared before the mapper and the context, so it is destroyed after them; the context was
    // created with it.
    CMemoryDC dc{nullptr, size};
    Holder<IVnxMapper> mapper;
    Holder<IVnxDrawContext> context;
};
