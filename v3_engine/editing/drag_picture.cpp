/*
 * Paints the selected objects once into a bitmap with transparency, which is then blended over the
 * page wherever the drag leads. The constructor paints them on two grounds, black and white, and
 * findAlpha() compares the results. If the objects are too many or too large, picture stays empty
 * and Draw() returns false, as it does after a change of scale.
 */
#include "v3_engine/editing/drag_picture.h"

#include <algorithm>

#include "v3_engine/painting/page_painter.h"

namespace {
SIZE sizeOf(const CV3Bounds& box, const CV3Mapper& mapper) {
    // The added pixel keeps a box without width or height, such as that of a straight line, from
    // giving an empty picture.
    return {mapper.DocToDeviceLengthX(box.Width()) + 1, mapper.DocToDeviceLengthY(box.Height()) + 1};
}

// Computes the alpha channel from the difference between both backgrounds.
void findAlpha(const Canvas& onBlack, const Canvas& onWhite) {
    const auto green = [](uint32_t pixel) { return int(pixel >> 8 & 0xFF); };
    for (int y = 0; y < onBlack.height; ++y)
        for (int x = 0; x < onBlack.width; ++x) {
            uint32_t& pixel = onBlack.row(y)[x];
            // The more the white ground shines through, the more both pixels differ. Green of 100
            // on black and 227 on white gives a ground of 127 and an alpha of 128. The colours on
            // black are already multiplied by alpha, so they stay.
            const int ground = std::max(green(onWhite.row(y)[x]) - green(pixel), 0);
            pixel = (pixel & 0xFFFFFF) | uint32_t(0xFF - ground) << 24;
        }
}

// True for an end of a blend that is selected alone. The page shows it as a part of the blend.
bool isLone(const CV3Place& place) {
    const auto owner = (*place.object)->GetOwner();
    return owner && (*place.object)->membership != CV3Object::Membership::none &&
           !(owner->tags & CV3ObjectNode::selected);
}

CV3Bounds boxOf(const CV3DocData& document, const CV3Mapper& mapper) {
    constexpr int soft = 2; // pixels, for smooth edges
    CV3Bounds box = document.GetContentBounds(*document.selection.GetPage(), {.ownOnly = true, .selectedOnly = true});
    if (box.valid) box.Inflate(mapper.DeviceToDocLengthX(soft));
    return box;
}
} // namespace

V3DragPicture::V3DragPicture(const CV3DocData& document, const CV3Mapper& mapper)
    : box(boxOf(document, mapper))
    , size(sizeOf(box, mapper)) {
    constexpr int64_t most = 4; // the largest size of the picture, as a multiple of the visible area
    const RECT& view = mapper.GetDeviceRect();
    const std::vector<CV3Place>& objects = document.selection.GetObjects();
    if (objects.size() >= tooManyToShow || std::ranges::any_of(objects, isLone)) return;
    // Multiplied in 64 bits, since the sides get long at a high zoom. A view of 1000 by 800 allows
    // 3,200,000 pixels.
    if (!box.valid || int64_t(size.cx) * size.cy > most * view.width() * view.height()) return;
    auto onBlack = std::make_unique<Canvas>(size.cx, size.cy);
    const Canvas onWhite(size.cx, size.cy);
    if (!*onBlack || !onWhite) return;
    FillSolidRect(onWhite.dc(), {0, 0, size.cx, size.cy}, RGB(255, 255, 255));
    V3PagePass pass{document, *document.selection.GetPage(), {.quality = DrawDevice::smooth}};
    pass.withMaster = pass.onlyPrintable = false;
    pass.onlySelected = true;
    const double zoom =
        double(mapper.GetScaleNumerator()) / mapper.GetScaleDenominator() / mapper.GetMeasure().unitsPerInchX;
    const PagePlace place{zoom, {}, {box.left, box.top}};
    for (const HDC dc : {onWhite.dc(), onBlack->dc()})
        paintPage(pass, dc, place, {0, 0, size.cx, size.cy});
    findAlpha(*onBlack, onWhite);
    picture = std::move(onBlack);
}

// The size in pixels stands for the scale, since the box in document units doesn't change.
bool V3DragPicture::IsFor(const CV3Mapper& mapper) const { return sizeOf(box, mapper) == size; }

bool V3DragPicture::Draw(HDC dc, const CV3Mapper& mapper, POINT way) const {
    constexpr int opacity = 180; // slightly transparent
    if (!picture || !IsFor(mapper)) return false;
    const POINT at = mapper.DocToDevicePoint({box.left + way.x, box.top + way.y});
    // The opacity of 180 out of 255, about 71 percent, applies on top of the alpha of each pixel.
    return AlphaBlend(dc, at.x, at.y, size.cx, size.cy, picture->dc(), 0, 0, size.cx, size.cy, opacity);
}
