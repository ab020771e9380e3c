// Converts a fill to the form in which the drawing library paints it.
#pragma once

#include <span>
#include <vector>

#include "drawing/geometry/styles.h"
#include "v3_engine/document/attributes.h"

// For single plates, CMYK colours keep their values; all others are converted to RGB.
tagCOLORDATALITE toColorData(const CV3Color& color, int32_t plate);

class V3FillPack {
public:
    // `path` is the outline of the shape, for the centre of gradients; null for shapes of several lines.
    V3FillPack(const CV3Fill& fill, const std::span<const POINT>* path, const RECT& box, int32_t plate);
    V3FillPack(const V3FillPack&) = delete;

    const tagFillStylePack* get() const { return pack.fill ? &pack : nullptr; } // null: no fill

private:
    void makePattern(const CV3Fill::Bitmap& pattern);
    void makeGradient(const CV3Fill& fill, const std::span<const POINT>* path, const RECT& box, int32_t plate);

    tagVNXFILLSTYLEDATA plain;
    std::vector<char> gradient; // the gradient with its stops
    OwnedImage image;
    tagFillStylePack pack;
};
