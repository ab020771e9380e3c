#include "drawing/render/complex_fill.h"

#include <optional>

#include "drawing/geometry/bounds.h"
#include "drawing/geometry/conversions.h"
#include "drawing/geometry/hit_testing.h"
#include "drawing/render/bitmap_fill.h"
#include "drawing/render/device_tools.h"
#include "drawing/render/gradients.h"
#include "drawing/render/outline_output.h"

namespace {
constexpr PaintGradient gradients[] = {LinearFill, RadialFill, ConicFill, CrossFill, SquareFill, RizoriFill};

int stepLimit(const DrawState& state, bool cutsBands) {
    return state.qualityLevel() == DrawState::draft    ? 10
           : state.qualityLevel() == DrawState::coarse ? 50
           : cutsBands                                 ? 100
                                                       : 256;
}

// A wave follows the outline, so that it needs no clip where the outline runs round the centre without turning back.
bool coversExactly(const tagVNXFILLSTYLEDATA& fill, const MSPPOLY& polygons, const RECT& area) {
    return fill.kind == tagVNXFILLSTYLEDATA::wave && polygons.counts.size() == 1 &&
           IsAngularlyMonotonic(&polygons, &fill, &area);
}

void drawPlaceholder(HDC dc, const MSPPOLY& polygons) {
    constexpr COLORREF grey = RGB(200, 200, 200);
    const SelectedTools tools(dc, CreatePen(PS_SOLID, 0, 0), CreateHatchBrush(HS_DIAGCROSS, grey));
    fillPolygons(dc, polygons);
}
} // namespace

void ComplexFill(const PaintDevice& device, const tagFMEGAPPLINE& outline, const MSPPOLY* given,
                 const tagFillStylePack& pack, const RECT* area) {
    const HDC dc = device.dc;
    const tagVNXFILLSTYLEDATA& fill = *pack.fill;
    SelectObject(dc, GetStockPen(StockPen::Null));
    const MSPPOLY made = given ? MSPPOLY() : FMegaPPLineToMSPPOLY(&outline);
    const MSPPOLY& polygons = given ? *given : made;
    RECT bounds;
    if (area)
        bounds = *area;
    else
        GetPolyBounds(&polygons, &bounds, 0);
    const bool isBitmap = fill.kind == tagVNXFILLSTYLEDATA::bitmap;
    if (isBitmap && device.state.qualityLevel() == DrawState::draft) return drawPlaceholder(dc, polygons);

    // Clips of metafiles are made of whole pixels: there every band is cut, and pictures are masked.
    const int output = device.state.outputKind();
    const bool inMetafile = output == DrawState::inMetafile || output == DrawState::inEnhMetafile;
    const bool clips = !coversExactly(fill, polygons, bounds);
    std::optional<KeptClip> kept;
    if (clips && !inMetafile) {
        kept.emplace(dc);
        FMegaPPLineToPath(dc, &outline, Lines::oneByOne);
        SelectClipPath(dc, RGN_AND); // within what the device clips anyway
    }
    if (isBitmap) return BmpFill({device, fill, pack.image, bounds, inMetafile ? &polygons : nullptr});
    const OutlineHolder cutter(clips && inMetafile ? FMegaPPLineToMegaPPLine(&outline) : nullptr);
    gradients[fill.kind - tagVNXFILLSTYLEDATA::linear](
        {dc, fill, bounds, device.colors, polygons, cutter.get(), stepLimit(device.state, inMetafile)});
}
