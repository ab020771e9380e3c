/*
 * Calculates the pixels and the resolution of the written picture. The resolution is chosen first,
 * then the size in inches, which is either that of the source or scaled to fit a box; their
 * product gives the pixels. Screen and printer are queried only if a setting asks for them.
 */
#include "graphic_filters/export/tiffexport/output_size.h"

#include <algorithm>
#include <cmath>

#include "platform/graphics/gdi.h"
#include "platform/graphics/printing.h"

namespace {
struct Device {
    double width = 0, height = 0; // inches
    double dotsPerInchX = 0, dotsPerInchY = 0;

    // Takes over the context and deletes it, so the caller must not use it afterwards.
    explicit Device(HDC dc)
        : dotsPerInchX(GetDeviceCaps(dc, LOGPIXELSX))
        , dotsPerInchY(GetDeviceCaps(dc, LOGPIXELSY)) {
        width = GetDeviceCaps(dc, HORZRES) / dotsPerInchX;
        height = GetDeviceCaps(dc, VERTRES) / dotsPerInchY;
        DeleteDC(dc);
    }
};

Device screen() { return Device(CreateInformationDC()); }
Device printer() {
    const HDC dc = ListPrinters().empty() ? nullptr : CreatePrinterDC({});
    // Without a printer, or if its context can't be created, the screen is measured instead.
    return dc ? Device(dc) : screen();
}

int pixels(double inches, double dotsPerInch) {
    constexpr double nearly = 1e-6, most = 1e9; // nearly: for whole numbers that are the result of a division
    // A product of 299.9999999 would be cut to 299 without the addition. The limits give at least
    // one pixel and keep the value within an int.
    return int(std::clamp(inches * dotsPerInch + nearly, 1.0, most));
}
} // namespace

OutputSize outputSize(const SourceSize& source, const TiffSettings& settings) {
    const bool isKnown = source.dotsPerInchX > 0 && source.dotsPerInchY > 0;
    double x = settings.dotsPerInchX, y = settings.dotsPerInchY;
    const auto takeResolution = [&](const auto& from) {
        x = from.dotsPerInchX;
        y = from.dotsPerInchY;
    };
    // If the source has no resolution, that of the settings remains.
    if (settings.resolution == ResolutionMode::Source && isKnown) takeResolution(source);
    if (settings.resolution == ResolutionMode::Screen) takeResolution(screen());
    if (settings.resolution == ResolutionMode::Printer) takeResolution(printer());
    x = std::max(x, 1.0);
    y = std::max(y, 1.0);

    double width = source.width, height = source.height;
    if (settings.size != SizeMode::Source || !isKnown) { // scale to fit into a box
        double boxWidth = settings.width, boxHeight = settings.height;
        const auto takeBox = [&](const Device& from) {
            boxWidth = from.width;
            boxHeight = from.height;
        };
        if (settings.size == SizeMode::Screen) takeBox(screen());
        if (settings.size == SizeMode::Printer) takeBox(printer());
        // The smaller factor keeps the ratio: 4 by 2 inches in a box of 6 by 6 become 6 by 3.
        const double scale = std::min(boxWidth / width, boxHeight / height);
        width *= scale;
        height *= scale;
    }
    return {pixels(width, x), pixels(height, y), int(std::lround(x)), int(std::lround(y))};
}
