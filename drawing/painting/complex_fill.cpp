#include "drawing/painting/complex_fill.h"

#include <algorithm>
#include <cstring>
#include <numbers>
#include <optional>

#include <fmt/format.h>

#include "common/drawing/mapper.h"
#include "common/picture_marks.h"
#include "drawing/geometry/bounds.h"
#include "drawing/geometry/conversions.h"
#include "drawing/geometry/hit_testing.h"
#include "drawing/geometry/path.h"
#include "drawing/painting/bitmap_fill.h"
#include "drawing/painting/color_ramp.h"
#include "drawing/painting/device_tools.h"
#include "drawing/painting/gradients.h"
#include "drawing/painting/outline_output.h"
#include "platform/base/numbers.h"
#include "platform/graphics/shape_listener.h"

namespace {
constexpr PaintGradient gradients[] = {LinearFill, RadialFill, ConicFill, CrossFill, SquareFill, RizoriFill};

int stepLimit(const DrawDevice& state, bool isWritten) {
    return state.qualityLevel() == DrawDevice::draft    ? 10
           : state.qualityLevel() == DrawDevice::coarse ? 50
           : isWritten                                  ? 100
                                                        : 256;
}

// One visible pixel. In metafiles bands needn't be narrower than the pixels of pictures. On paper they are wider: PDF
// files are also read on screens, where the smoothed edges of several bands in one pixel would let the paper through.
double narrowestBand(const PaintDevice& device, bool inMetafile) {
    // The resolution is higher than that of the final picture.
    const bool isFiner = device.state.qualityLevel() != DrawDevice::smooth;
    const bool onPaper = device.state.outputKind() == DrawDevice::onPrinter;
    if (!inMetafile && !onPaper) return isFiner ? std::max(device.state.finer & 0xFFFF, 1) : 1;
    constexpr int32_t unitsPerInch = 25400;
    const int32_t width = unitsPerInch / (onPaper ? 150 : 300);
    float pixels = 1;
    if (device.mapper) device.mapper->ScaleCoordinatesToFloat(&width, &pixels, 1, IVnxMapper::vectors);
    return std::max(pixels, 1.0f);
}

// The wave fill follows the outline. If the outline goes around the centre without turning back, it needs no clip.
bool coversExactly(const tagVNXFILLSTYLEDATA& fill, const MSPPOLY& polygons, const RECT& area) {
    return fill.kind == tagVNXFILLSTYLEDATA::wave && polygons.counts.size() == 1 &&
           IsAngularlyMonotonic(&polygons, &fill, &area);
}

// Builds a path with lines of about 70 characters.
class PostScriptPath {
public:
    template <typename... Points>
    void add(const char* operation, Points... points) {
        std::string words;
        ((words += fmt::format(" {} {}", roundHalfAway(points.x), roundHalfAway(points.y))), ...);
        text += words + operation;
        if ((length += words.size() + std::strlen(operation)) > 70) endLine();
    }
    void endLine() {
        if (std::exchange(length, 0) > 0) text += '\n';
    }
    std::string text = "gsave newpath\n";

private:
    size_t length = 0;
};
} // namespace

std::string postScriptClip(const tagFMEGAPPLINE& outline) {
    PostScriptPath path;
    for (const tagFMEGAPLINE& line : outline) {
        if (line.count < 1) continue;
        const tagFPOINT* p = line.points;
        path.add(" moveto", p[0]);
        for (int i = 0; const int length = segmentLength(line, i); i += length) {
            if (length == 1)
                path.add(" lineto", p[i + 1]);
            else
                path.add(" curveto", p[i + 1], p[i + 2], p[i + 3]);
        }
        path.endLine();
        path.text += "closepath\n";
    }
    return path.text + "eoclip\n";
}

bool SendPostScript(HDC dc, const std::string& text) { return PassPostScript(dc, text); }

namespace {
// Programs that support such gradients use the marked area, and skip the bands that all others draw.
bool markGradient(const PaintDevice& device, const tagFMEGAPPLINE& outline, const tagVNXFILLSTYLEDATA& fill) {
    const bool isRadial = fill.kind == tagVNXFILLSTYLEDATA::radial;
    CPolyBuffer ramp;
    ramp.InitFromFill(fill, device.colors);
    const auto stops = ramp.stops();
    if ((!isRadial && fill.kind != tagVNXFILLSTYLEDATA::linear) || fill.steps > 0 || stops.empty()) return false;
    const auto percent = [](float part) { return uint32_t(cutHalf(25 + 50 * double(part))); };
    constexpr double tenthsPerRadian = 1800 / std::numbers::pi;
    constexpr int quarterTurn = 900;
    constexpr uint32_t whole = 65536, steps = 256;
    const HDC dc = device.dc;
    (PictureMark(PictureMark::GradientCenter) << percent(fill.centerX) << percent(fill.centerY) << 1).write(dc);
    (PictureMark(PictureMark::GradientAngle) << uint32_t(cutHalf(fill.angle * tenthsPerRadian) - quarterTurn))
        .write(dc);
    PictureMark colors(PictureMark::GradientStops); // the colours of the first and the last stop extend to the ends
    colors << steps << uint32_t(stops.size() + 1);
    for (const CPolyBuffer::Stop& stop : stops)
        colors << uint32_t(cutHalf(std::clamp(double(stop.position), 0.0, 1.0) * whole));
    colors << whole << stops.front().color;
    for (const CPolyBuffer::Stop& stop : stops)
        colors << stop.color;
    (colors << stops.back().color).write(dc);
    (PictureMark(PictureMark::GradientKind) << (isRadial ? 2 : 1)).write(dc);
    const SelectedTools tools(dc, nullptr, CreateSolidBrush(stops.front().color));
    FMegaPPLineToPath(dc, &outline);
    FillPath(dc);
    return true;
}

void drawPlaceholder(HDC dc, const MSPPOLY& polygons) {
    constexpr COLORREF grey = RGB(200, 200, 200);
    const SelectedTools tools(dc, CreatePen(PS_SOLID, 0, 0), CreateHatchBrush(HS_DIAGCROSS, grey));
    fillPolygons(dc, polygons);
}
} // namespace

void ComplexFill(const PaintDevice& device, const tagFMEGAPPLINE& outline, const tagFillStylePack& pack,
                 const RECT* area) {
    const HDC dc = device.dc;
    const tagVNXFILLSTYLEDATA& fill = *pack.fill;
    SelectObject(dc, GetStockPen(StockPen::Null));
    const int output = device.state.outputKind();
    const bool inMetafile = output == DrawDevice::inMetafile || output == DrawDevice::inEnhMetafile;
    const MSPPOLY polygons =
        inMetafile ? FloatPolysToMSPPOLY(FlattenForMetafile(outline)) : FMegaPPLineToMSPPOLY(&outline);
    RECT bounds;
    if (area)
        bounds = *area;
    else
        GetPolyBounds(&polygons, &bounds, 0);
    const bool isBitmap = fill.kind == tagVNXFILLSTYLEDATA::bitmap;
    if (isBitmap && device.state.qualityLevel() == DrawDevice::draft) return drawPlaceholder(dc, polygons);

    // In metafiles clips consist of whole pixels, so there each band of a gradient is intersected with the outline. Old
    // metafiles have no clip paths, so that there pictures are masked.
    const bool clips = !coversExactly(fill, polygons, bounds);
    const bool inPostScript = clips && output == DrawDevice::onPrinter && SendPostScript(dc, postScriptClip(outline));
    std::optional<KeptClip> kept;
    if (clips && !inPostScript && (!inMetafile || (isBitmap && output == DrawDevice::inEnhMetafile))) {
        kept.emplace(dc);
        FMegaPPLineToPath(dc, &outline, Lines::oneByOne);
        SelectClipPath(dc, RGN_AND); // combined with the existing clip of the device
    }
    if (isBitmap) BmpFill({device, fill, pack.image, bounds, output == DrawDevice::inMetafile ? &polygons : nullptr});
    const bool isMarked = output == DrawDevice::inEnhMetafile && !area && markGradient(device, outline, fill);
    if (fill.isGradient()) {
        const double narrowest = narrowestBand(device, inMetafile);
        const bool cuts = clips && inMetafile;
        // Inside of the shape, bands that follow its outline needn't be as smooth as its edge.
        constexpr double error = 0.25;
        const MSPPOLY rough = cuts && fill.kind == tagVNXFILLSTYLEDATA::wave
                                  ? FloatPolysToMSPPOLY(FlattenForMetafile(outline, float(narrowest * error)))
                                  : MSPPOLY();
        gradients[fill.kind - tagVNXFILLSTYLEDATA::linear](
            {dc, fill, bounds, device.colors, rough.counts.empty() ? polygons : rough, cuts ? &polygons : nullptr,
             stepLimit(device.state, inMetafile || inPostScript), narrowest});
    }
    if (isMarked) (PictureMark(PictureMark::GradientKind) << 0).write(dc);
    if (inPostScript) SendPostScript(dc, "grestore\n");
}
