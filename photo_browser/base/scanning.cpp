/*
 * Keeps the one registered scanner function and turns scanned pages into images.
 */
#include "photo_browser/base/scanning.h"

#include <cmath>

#include "imaging/core/image_info.h"
#include "imaging/core/image_sources.h"
#include "platform/base/memory_block.h"
#include "platform/graphics/gdi.h"

bool TwainAcquireActive = false;

namespace {
Scanning& registered() {
    // Created at the first call, so registering doesn't depend on the order in which static
    // objects are initialised.
    static Scanning scanner;
    return scanner;
}
} // namespace

void RegisterScanner(Scanning scanner) { registered() = std::move(scanner); }
bool HasScanner() { return registered() && !TwainAcquireActive; }
void ScanPicture(HWND receiver) {
    if (HasScanner()) registered()(receiver);
}

OwnedImage TakeScannedPage(HGLOBAL page) {
    OwnedImage image(KBLCreateImageFromGlobal(page));
    if (image) {
        constexpr double inchesPerMetre = 1000 / 25.4;
        const BlockLock<BITMAPINFOHEADER> header(page);
        // Whole dots per metre are inexact: 11811 gives 299.9994, rounded to 300. Zero means that
        // the resolution is unknown.
        const double dotsPerInch = std::round(header.get()->biXPelsPerMeter / inchesPerMetre);
        if (dotsPerInch > 0) KblSetResolution(image.get(), dotsPerInch);
    }
    GlobalFree(page);
    return image;
}
