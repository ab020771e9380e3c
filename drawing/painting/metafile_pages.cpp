/*
 * Records an area of the document by letting a painter draw into the device context of a metafile.
 * Both exported functions choose a scale from document units to recorded coordinates, and a shared
 * helper sets up the window and calls the painter. The context is then closed whether or not
 * painting succeeded, and the output is written only on success.
 */
#include "drawing/painting/metafile_pages.h"

#include <algorithm>

#include "platform/base/exported.h"
#include "platform/base/numbers.h"
#include "platform/classes/gdi_objects.h"
#include "platform/graphics/metafiles/metafile.h"

namespace {
// This makes a document unit a thousandth of a millimetre, as an inch has 25.4 mm.
constexpr double documentUnitsPerInch = 25400;

// The size of the recorded area in document units.
struct Extent {
    // The corners may come in either order. Subtracting as double can't overflow, and the minimum
    // of 1 keeps the later divisions away from 0.
    explicit Extent(const RECT& source)
        : width(std::max(std::abs(double(source.right) - source.left), 1.0))
        , height(std::max(std::abs(double(source.bottom) - source.top), 1.0)) {}
    double width, height;
};

// Records with the full resolution of the metafile's coordinates, so that shapes remain exact at any size.
HRESULT record(const RECT& source, const PaintPlaced& paint, HDC dc, double scale, SIZE window) {
    const Extent extent(source);
    const RECT target = {0, 0, cutHalf(extent.width * scale), cutHalf(extent.height * scale)};
    SetMapMode(dc, MM_ANISOTROPIC);
    SetWindowOrgEx(dc, 0, 0);
    SetWindowExtEx(dc, std::max(window.cx, 1), std::max(window.cy, 1));
    SetStretchBltMode(dc, HALFTONE); // otherwise office programs darken pictures when they scale them down
    // The smaller coordinates become the origin, so the picture starts at 0, 0 even if the corners
    // of the source are swapped.
    const PagePlace place = {scale, {}, {std::min(source.left, source.right), std::min(source.top, source.bottom)}};
    // A painter that returns false leads to E_ABORT, so callers can tell a cancelled recording
    // from a failed one.
    return exported([&] { return paint(dc, place, target) ? S_OK : E_ABORT; }, E_OUTOFMEMORY);
}
} // namespace

int unitsPerInchInMetafile(const RECT& source) {
    constexpr int mostUnits = 32000; // coordinates have 16 bits
    const Extent extent(source);
    // A side of 297000 units allows about 2736 per inch, which gives nearly 32000 coordinates. A
    // side of 10000 would allow 81280 and is limited to 25400, one coordinate for each document
    // unit.
    return std::clamp(cut(mostUnits * documentUnitsPerInch / std::max(extent.width, extent.height)), 1,
                      int(documentUnitsPerInch));
}

HRESULT RecordMetafile(const RECT& source, const PaintPlaced& paint, HMETAFILE* out, SIZE* drawn) {
    const HDC dc = CreateMetaFile();
    if (!dc) return E_OUTOFMEMORY;
    const Extent extent(source);
    const double scale = unitsPerInchInMetafile(source) / documentUnitsPerInch;
    const HRESULT result =
        record(source, paint, dc, scale, {cutHalf(extent.width * scale), cutHalf(extent.height * scale)});
    // Closing comes before the check of the result, since it is what ends the context. After a
    // failure the holder still owns the metafile and frees it.
    Owned<HMETAFILE> made = CloseMetaFile(dc);
    if (!made || FAILED(result)) return made ? result : E_OUTOFMEMORY;
    *out = made.release();
    *drawn = {cut(extent.width), cut(extent.height)};
    return S_OK;
}

HRESULT RecordEnhMetafile(const RECT& source, const PaintPlaced& paint, HENHMETAFILE* out) {
    constexpr int mostUnits = 1 << 20;
    constexpr double unitsPerMillimeter = 1000, unitsPerHundredth = 10;
    const Extent extent(source);
    // The frame is expected in hundredths of a millimetre, which are 10 document units each.
    const RECT frame = {0, 0, std::max(cutHalf(extent.width / unitsPerHundredth), 1),
                        std::max(cutHalf(extent.height / unitsPerHundredth), 1)};
    const HDC dc = CreateEnhMetaFile(nullptr, &frame);
    if (!dc) return E_OUTOFMEMORY;
    SetMapMode(dc, MM_ANISOTROPIC);
    // Document units per pixel of the reference device: 300 mm with 3000 pixels give 100.
    const double pixelWidth = unitsPerMillimeter * GetDeviceCaps(dc, HORZSIZE) / GetDeviceCaps(dc, HORZRES);
    const double pixelHeight = unitsPerMillimeter * GetDeviceCaps(dc, VERTSIZE) / GetDeviceCaps(dc, VERTRES);
    const SIZE pixels = {std::max(cutHalf(extent.width / pixelWidth), 1),
                         std::max(cutHalf(extent.height / pixelHeight), 1)};
    SetViewportExtEx(dc, pixels.cx, pixels.cy);
    // Up to 2^20 units a side is recorded one to one; only larger areas are scaled down.
    const double scale = std::min(1.0, mostUnits / std::max(extent.width, extent.height));
    // The window is as large as these whole pixels. Otherwise the picture would be stretched beyond its frame, where
    // other programs cut it.
    const HRESULT result = record(source, paint, dc, scale,
                                  {cutHalf(pixels.cx * pixelWidth * scale), cutHalf(pixels.cy * pixelHeight * scale)});
    Owned<HENHMETAFILE> made = CloseEnhMetaFile(dc);
    if (!made || FAILED(result)) return made ? result : E_OUTOFMEMORY;
    *out = made.release();
    return S_OK;
}
