// A fill as the drawing library paints it.
#pragma once

#include <span>
#include <vector>

#include "drawing/geometry/styles.h"
#include "v3_engine/document/attributes.h"

// Colours of single plates rest on the model in which they were chosen.
tagCOLORDATALITE toColorData(const CV3Color& color, int32_t plate);

class V3FillPack {
public:
    // The path is the shape's, around the mean of whose points gradients stand; null for shapes of several lines.
    V3FillPack(const CV3Fill& fill, const std::span<const POINT>* path, const RECT& box, int32_t plate);
    V3FillPack(const V3FillPack&) = delete;

    const tagFillStylePack* get() const { return pack.fill ? &pack : nullptr; } // null: nothing is filled

private:
    void makePattern(const CV3Fill::Bitmap& pattern);
    void makeGradient(const CV3Fill& fill, const std::span<const POINT>* path, const RECT& box, int32_t plate);

    tagVNXFILLSTYLEDATA plain;
    std::vector<char> gradient; // with its stops
    OwnedImage image;
    tagFillStylePack pack;
};
