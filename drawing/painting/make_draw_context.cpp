/*
 * Implements the context through which drawing objects paint outlines, letters and pictures given
 * in document units. Each Draw method maps its input to pixels, skips what lies outside of the
 * visible area and hands the rest to the painting functions with the shared `device`.
 * BeginTransparency redirects device.dc to a layer and EndTransparency puts it back, so drawing
 * calls in between need no knowledge of layers. Layers nest, and the one opened last ends first.
 * KmfCreateDrawContext checks the arguments and picks the thinnest line before it builds a
 * context.
 */
#include "drawing/painting/make_draw_context.h"

#include <algorithm>
#include <array>
#include <numeric>
#include <vector>

#include "common/drawing/mapper.h"
#include "drawing/geometry/bounds.h"
#include "drawing/geometry/hit_testing.h"
#include "drawing/geometry/matrix.h"
#include "drawing/painting/canvas.h"
#include "drawing/painting/device_tools.h"
#include "drawing/painting/letter_output.h"
#include "drawing/painting/picture_output.h"
#include "drawing/painting/printed_picture.h"
#include "drawing/painting/transparent_layer.h"
#include "drawing/services/color_transform.h"
#include "platform/base/exported.h"
#include "platform/objects/component.h"

namespace {
// Stays in use where neither a clip nor a readable device sets a limit, so that the visibility
// tests let ordinary shapes through.
constexpr RECT everything = {-(1 << 30), -(1 << 30), 1 << 30, 1 << 30};

// The order of the members matters: `device` takes its pointer from `colors`, and `clipOfDevice`
// is built from the device before the constructor's body narrows the clip.
class CDrawContext final : public Component<IVnxDrawContext> {
public:
    CDrawContext(const PaintDevice& target, const RECT* clip, int thinnest)
        : mapper(target.mapper)
        , colors(make<IVnxColorTransform, colCreateColorTransform>())
        , device{target.dc, target.mapper, colors.get(), target.state}
        , clipOfDevice(target.dc)
        , thinnest(thinnest) {
        colors->SetSeparation(target.state.plate);
        if (clip) visible = *clip;
        // A metafile context doesn't get the clip, which then only serves the visibility tests
        // through `visible`.
        if (clip && GetDeviceCaps(device.dc, TECHNOLOGY) != DT_METAFILE)
            IntersectClipRect(device.dc, clip->left, clip->top, clip->right, clip->bottom);
        // The clip box of the device already includes the clip set above as well as older ones, so
        // it replaces `visible`. If it can't be read, the caller's clip or `everything` stays.
        if (RECT box; isReadable(device.dc) && GetClipBox(device.dc, &box) != ERRORREGION) visible = box;
    }

    HRESULT GetMapper(IVnxMapper** out) override { return give(out, Holder(mapper).release()); }
    // Between BeginTransparency and EndTransparency this can be the context of the layer, so a
    // caller shouldn't keep it across those calls.
    HRESULT GetDC(HDC* out) override { return give(out, device.dc); }
    // Unlike GetMapper, this copies no holder: the context goes on owning the object, and the
    // pointer depends on the context's life.
    HRESULT GetColorTransform(IVnxColorTransform** out) override { return give(out, colors.get()); }
    HRESULT GetDeviceType(DrawDevice* out) override { return give(out, device.state); }
    HRESULT DrawOutline(const tagMEGAPPLINE* outline, const tagFillStylePack* fill, const tagPenStylePack* pen,
                        const POINT* offset) override;
    HRESULT DrawLetters(const LetterLine* line, const tagFillStylePack* fill, const POINT* offset) override;
    HRESULT DrawPicture(const LaidPicture* picture, const POINT* offset) override;
    HRESULT BeginTransparency(const RECT* area, const tagFillStylePack* fill) override;
    HRESULT EndTransparency() override;

private:
    template <typename Value>
    static HRESULT give(Value* out, const Value& value) {
        if (!out) return E_INVALIDARG;
        *out = value;
        return S_OK;
    }
    template <typename Interface, HRESULT (*create)(Interface**)>
    static Holder<Interface> make() {
        Holder<Interface> made;
        // The constructor uses this and can't return an HRESULT, so a failure has to leave as an
        // exception.
        if (FAILED(create(made.out()))) throw std::bad_alloc();
        return made;
    }
    // In metafiles thin lines are drawn as lines, since areas might disappear when the metafile is scaled.
    bool isHairline(const tagVNXPENSTYLEDATA& pen) const {
        constexpr int widest = 100; // in document units
        const int output = device.state.outputKind();
        return pen.width <= widest && (output == DrawDevice::inMetafile || output == DrawDevice::inEnhMetafile);
    }
    bool isVisible(const tagFMEGAPPLINE& outline, const tagPenStylePack* pen) const;
    using Corners = std::array<tagFPOINT, 4>;
    // Tests the upright box around the corners, so a turned shape may pass although it only comes
    // near the visible area. A box that merely touches an edge is outside.
    bool isVisible(const Corners& corners) const {
        const auto [left, right] = std::ranges::minmax({corners[0].x, corners[1].x, corners[2].x, corners[3].x});
        const auto [top, bottom] = std::ranges::minmax({corners[0].y, corners[1].y, corners[2].y, corners[3].y});
        return left < float(visible.right) && right > float(visible.left) && top < float(visible.bottom) &&
               bottom > float(visible.top);
    }

    // Around the usual letters of a line, enlarged by `around` ems. Some fonts reach farther than the usual ones.
    static Corners reachOf(const LetterLine& line, const tagFPOINT (&place)[3], double around = 0) {
        // For an em of 1000 and advances of 500 and 700 the line is 1.2 ems long. The box then
        // reaches from -0.2 to 1.4 ems along the line, and from 1.1 above to 0.4 below the start.
        // With `around` = 3 that becomes -3.2 to 4.4, 4.1 and 3.4.
        const double overhang = 0.2 + around, ascent = 1.1 + around, descent = 0.4 + around; // in ems
        const auto& [start, along, down] = place;
        const double length =
            line.em > 0 ? std::accumulate(line.advances.begin(), line.advances.end(), 0.0) / line.em : 0;
        // Measures in ems along the line's own axes, so the box turns and stretches with the text.
        const auto corner = [&](double right, double below) {
            return tagFPOINT{float(start.x + (along.x - start.x) * right + (down.x - start.x) * below),
                             float(start.y + (along.y - start.y) * right + (down.y - start.y) * below)};
        };
        return {corner(-overhang, -ascent), corner(length + overhang, -ascent), corner(length + overhang, descent),
                corner(-overhang, descent)};
    }

    const Holder<IVnxMapper> mapper;
    const Holder<IVnxColorTransform> colors;
    PaintDevice device;
    const KeptClip clipOfDevice;
    const int thinnest;
    RECT visible = everything;
    struct Layer {
        TransparentLayer aside;
        // The context that was current when the layer began; for a nested layer this may be that
        // of the layer around it.
        HDC below = nullptr;
        bool isAside = false; // false: transparency isn't possible, so everything is drawn opaque
    };
    std::vector<Layer> layers; // includes finished layers, whose memory is reused
    // Layers below this index are open; those from it on are finished and wait for reuse.
    size_t openLayers = 0;
};

bool CDrawContext::isVisible(const tagFMEGAPPLINE& outline, const tagPenStylePack* pen) const {
    RECT box;
    GetFMPPLineBoundRect(&outline, &box, 0);
    // The reach below covers only the line and its mitres, so outlines with arrows are drawn
    // without a test.
    if (pen && (pen->startArrow || pen->endArrow)) return true;
    // A sharp corner can stick out by the miter limit times the width: 4 pixels and a limit of 10
    // give 41 with the spare pixel. The product is made in 64 bits, as it may exceed an int.
    const int64_t reach = pen ? int64_t(pen->deviceWidth) * std::max(pen->pen->miterLimit, 1) + 1 : 1;
    return box.left - reach < visible.right && box.right + reach > visible.left && box.top - reach < visible.bottom &&
           box.bottom + reach > visible.top;
}

HRESULT CDrawContext::DrawOutline(const tagMEGAPPLINE* outline, const tagFillStylePack* fill,
                                  const tagPenStylePack* pen, const POINT* offset) {
    if (!outline) return E_INVALIDARG;
    return exported(
        [&]() -> HRESULT {
            tagTRANSFORMMATRIX2D shift;
            // The offset is in document units, so it is applied before the mapping and scales with
            // it.
            if (offset) mtMakeOffsetMatrix(&shift, nullptr, offset->x, offset->y);
            FOutlineHolder onDevice;
            tagFMEGAPPLINE* copy = nullptr;
            const HRESULT result =
                mapper->TransformMegalineToFloat(outline, &copy, {.before = offset ? &shift : nullptr});
            // The holder takes the copy before the result is tested, so that it is freed on each
            // way out.
            onDevice.reset(copy);
            if (FAILED(result)) return result;
            tagPenStylePack drawn;
            if (pen && pen->pen) {
                // The caller's pen stays as it is; the width in pixels is set in a copy. This must
                // come before the visibility test, which needs the width.
                drawn = *pen;
                // As a vector the width is only scaled; the origins of the mapping would add an
                // offset to it.
                mapper->ScaleCoordinates(&pen->pen->width, &drawn.deviceWidth, 1, IVnxMapper::vectors);
                drawn.deviceWidth = std::max(drawn.deviceWidth, thinnest);
                drawn.isThin = drawn.deviceWidth <= 1 || isHairline(*pen->pen);
            }
            // S_FALSE tells the caller that nothing was drawn.
            if (!copy || !isVisible(*copy, drawn.pen ? &drawn : nullptr)) return S_FALSE;
            StyledFMegaPPLineToHDC(device, copy, fill, drawn.pen ? &drawn : nullptr, nullptr);
            return S_OK;
        },
        E_OUTOFMEMORY);
}

// S_OK means that the line is finished, drawn or too far away to matter. S_FALSE asks the caller
// to draw its outlines.
HRESULT CDrawContext::DrawLetters(const LetterLine* line, const tagFillStylePack* fill, const POINT* offset) {
    if (!line || !line->font || !fill) return E_INVALIDARG;
    return exported(
        [&]() -> HRESULT {
            tagTRANSFORMMATRIX2D shift;
            if (offset) mtMakeOffsetMatrix(&shift, nullptr, offset->x, offset->y);
            const POINT points[] = {line->start, line->along, line->down};
            tagFPOINT onDevice[3];
            const HRESULT result =
                mapper->TransformPointsToFloat(points, onDevice, 3, {.before = offset ? &shift : nullptr});
            if (FAILED(result)) return result;
            // Pages are painted in bands. Converting the outlines of all lines for each band would take long.
            constexpr double farthest = 3; // decorative letters and stacked accents leave the usual box
            // Nothing of the line can show here, so S_OK spares the caller the outlines.
            if (!isVisible(reachOf(*line, onDevice, farthest))) return S_OK;
            // Programs that search a metafile or PDF file would find letters outside of the page.
            if (!isVisible(reachOf(*line, onDevice))) return S_FALSE;
            return drawLetters(device, *line, {onDevice[0], onDevice[1], onDevice[2]}, *fill) ? S_OK : S_FALSE;
        },
        E_OUTOFMEMORY);
}

HRESULT CDrawContext::DrawPicture(const LaidPicture* picture, const POINT* offset) {
    if (!picture || !(picture->colors || picture->photograph)) return E_INVALIDARG;
    return exported(
        [&]() -> HRESULT {
            tagTRANSFORMMATRIX2D shift;
            if (offset) mtMakeOffsetMatrix(&shift, nullptr, offset->x, offset->y);
            tagFPOINT corners[4];
            const HRESULT result =
                mapper->TransformPointsToFloat(picture->corners, corners, 4, {.before = offset ? &shift : nullptr});
            if (FAILED(result)) return result;
            if (!isVisible(std::to_array(corners))) return S_OK;
            // A photograph is preferred when the picture has both forms. If it can't be printed,
            // S_FALSE reports that to the caller.
            if (picture->photograph) return PrintPhotograph(device, *picture, corners, visible) ? S_OK : S_FALSE;
            PaintPicture(device, *picture, corners, visible);
            return S_OK;
        },
        E_OUTOFMEMORY);
}

// After S_FALSE the drawing goes on directly in the current context. EndTransparency is still due
// then, as the layer has been counted; after E_INVALIDARG it isn't.
HRESULT CDrawContext::BeginTransparency(const RECT* area, const tagFillStylePack* fill) {
    if (!area || !fill || !fill->fill) return E_INVALIDARG;
    return exported(
        [&]() -> HRESULT {
            if (openLayers == layers.size()) layers.emplace_back();
            // The reference is taken after emplace_back, which may move the layers in memory.
            Layer& layer = layers[openLayers++];
            layer.below = device.dc;
            layer.isAside = false;
            if (device.state.qualityLevel() <= DrawDevice::draft || !isReadable(device.dc)) return S_FALSE;
            RECT onDevice;
            mapper->TransformRects(area, &onDevice, 1, {IVnxMapper::boundingBox});
            // The right and bottom edges of a RECT are exclusive, so the box is widened to take in
            // the pixels on them.
            onDevice.right += 1;
            onDevice.bottom += 1;
            if (!layer.aside.begin(device, onDevice, visible, *fill)) return S_FALSE;
            layer.isAside = true;
            // Only now, since begin() needs the device with the context below the layer.
            device.dc = layer.aside.dc();
            return S_OK;
        },
        E_OUTOFMEMORY);
}

HRESULT CDrawContext::EndTransparency() {
    if (openLayers == 0) return E_UNEXPECTED;
    Layer& ended = layers[--openLayers];
    // The target is put back even if the layer was never aside; in that case it is the same
    // context.
    device.dc = ended.below;
    if (ended.isAside) ended.aside.blendInto(ended.below);
    return S_OK;
}
} // namespace

Holder<IVnxDrawContext> makeDrawContext(const PaintDevice& device, const RECT* clip, int thinnest) {
    return Holder<IVnxDrawContext>::take(new CDrawContext(device, clip, thinnest));
}

HRESULT KmfCreateDrawContext(IVnxDrawContext** out, HDC dc, IVnxMapper* mapper, const RECT* clip,
                             const DrawDevice* device) {
    if (!out) return E_INVALIDARG;
    *out = nullptr;
    if (!dc || !mapper) return E_INVALIDARG;
    return exported(
        [&] {
            const DrawDevice state = device ? *device : DrawDevice();
            // The resolution is higher than that of the final picture.
            const bool isFiner = state.qualityLevel() != DrawDevice::smooth;
            // If the low 16 bits of `finer` hold 4, lines are at least 2 pixels wide; 0 and 1 give
            // 0 after the division and are raised to 1.
            const int thinnest = isFiner ? std::max((state.finer & 0xFFFF) / 2, 1) : 1;
            *out = makeDrawContext({dc, mapper, nullptr, state}, clip, thinnest).release();
            return S_OK;
        },
        E_OUTOFMEMORY);
}
