/*
 * Translates a fill of the document into the structure for painting. The constructor chooses
 * between a plain color, a gradient and a bitmap, and leaves `pack` alone for other kinds,
 * gradients without stops and missing pictures. `pack` points into `plain`, `image` and `gradient`
 * of the same object, so it can only be used while that object exists.
 */
#include "v3_engine/painting/fill_pack.h"

#include <cstring>
#include <numbers>

#include "drawing/geometry/hit_testing.h"
#include "drawing/services/color.h"
#include "v3_engine/geometry/polylines.h"

tagCOLORDATALITE toColorData(const CV3Color& color, int32_t plate) {
    // CMYK values are kept only for a single plate; for all plates together they are converted to
    // RGB.
    if (plate != ColorPlate::all && color.model == CV3Color::cmyk) return {ColorModel::cmyk, color.value, 0};
    return {ColorModel::rgb, color.GetRGB(), 0};
}

V3FillPack::V3FillPack(const CV3Fill& fill, const std::span<const POINT>* path, const RECT& box, int32_t plate) {
    if (fill.kind == CV3Fill::solid) {
        plain.kind = tagVNXFILLSTYLEDATA::solid;
        plain.setColor(toColorData(fill.color, plate));
        pack.fill = &plain;
    } else if (fill.IsGradient() && !fill.stops.empty()) {
        makeGradient(fill, path, box, plate);
    } else if (fill.kind == CV3Fill::bitmap) {
        makePattern(fill.picture);
    }
}

void V3FillPack::makePattern(const CV3Fill::Bitmap& pattern) {
    const CV3Picture* picture = pattern.image.GetEntry();
    if (!picture || !picture->value) return;
    image = imageForFill(*picture->value.GetStored());
    if (!image) return;
    plain.kind = tagVNXFILLSTYLEDATA::bitmap;
    plain.tiled = pattern.isTiled;
    int width = pattern.tileWidth, height = pattern.tileHeight;
    if (pattern.keepsAspect) Size2SizeRatio(KBLWidth(image.get()), KBLHeight(image.get()), width, height);
    plain.stops = width; // these fields have another meaning for gradients
    plain.firstStop = height;
    pack = {&plain, image.get()};
}

void V3FillPack::makeGradient(const CV3Fill& fill, const std::span<const POINT>* path, const RECT& box, int32_t plate) {
    tagVNXFILLSTYLEDATA head;
    head.kind = fill.kind;
    head.stops = int32_t(fill.stops.size());
    // Offset of the stops from the start of the buffer, 4 bytes after the end of the header.
    head.firstStop = sizeof head + 4;
    head.centerX = float(fill.centerX) / 100;
    head.centerY = float(fill.centerY) / 100;
    // The remainder of a negative angle is negative, so a full turn is added: -90 becomes 270.
    head.angle = float((fill.angle % 360 + 360) % 360 * std::numbers::pi / 180);
    head.steps = fill.steps;
    if (path && !box.empty()) {
        const POINT mean = polygonCentroid(*path);
        // Moves the centre by the distance of the centroid from the middle of the box. A centre of
        // 50 percent and a centroid at 0.6 of the width give 0.6. An empty box would mean a
        // division by zero.
        head.centerX += float((double(mean.x) - box.left) / (double(box.right) - box.left)) - 0.5f;
        head.centerY += float((double(mean.y) - box.top) / (double(box.bottom) - box.top)) - 0.5f;
    }
    // Bands that follow the outline need a single line, and must not cross each other.
    if (fill.kind == CV3Fill::rizori) {
        const MSPPOLY outline = path ? MSPPOLY{{path->begin(), path->end()}, {int32_t(path->size())}} : MSPPOLY();
        // The check receives the header, so its centre must be final by now.
        if (!path || !IsAngularlyMonotonic(&outline, &head, &box)) {
            head.kind = tagVNXFILLSTYLEDATA::square;
            if (path) head.angle = 0;
        }
    }
    gradient.resize(size_t(head.firstStop) + fill.stops.size() * sizeof(tagFILLSTOP));
    // Copied as bytes, since the offset of the stops needn't suit their alignment.
    std::memcpy(gradient.data(), &head, sizeof head);
    auto* out = gradient.data() + head.firstStop;
    for (const CV3ColorStop& stop : fill.stops) {
        const tagFILLSTOP made = {toColorData(stop.color, plate), float(stop.position) / 100};
        std::memcpy(out, &made, sizeof made);
        out += sizeof made;
    }
    // Set last, because resizing the buffer can move it.
    pack.fill = reinterpret_cast<const tagVNXFILLSTYLEDATA*>(gradient.data());
}
