/*
 * Creates, redirects, saves and deletes device contexts and answers questions about their device.
 * A context draws through its sink, here a RasterSink with or without pixels, and is found again
 * by its handle in contexts(). Memory contexts also own a small initial bitmap, which
 * CreateCompatibleDC() makes and DeleteDC() deletes. Saving and restoring are passed on to a
 * recorder as well.
 */
#include "platform/graphics/context.h"
#include "platform/graphics/raster_sink.h"

namespace {

HDC addContext(std::unique_ptr<Sink> sink) {
    auto context = std::make_shared<Context>(std::move(sink));
    // Tells the new sink about the initial clip before anything is drawn.
    context->sink().clipChanged(context->state);
    return contexts().add(std::move(context));
}

} // namespace

HDC createContextOn(Pixels pixels, ContextOptions options) {
    if (!pixels) return nullptr;
    return addContext(std::make_unique<RasterSink>(std::move(pixels), std::move(options)));
}

bool moveContext(HDC dc, Pixels pixels, ContextOptions options) {
    auto context = contexts().find(dc);
    if (!context || !pixels) return false;
    // The handle stays the same, so callers that hold it draw on the new pixels from now on.
    context->replaceSink(std::make_unique<RasterSink>(std::move(pixels), std::move(options)));
    return true;
}

HDC CreateCompatibleDC(HDC) {
    HDC dc = addContext(std::make_unique<RasterSink>());
    auto context = contexts().find(dc);
    // A memory context needs pixels even before the caller selects a bitmap. The context remembers
    // this one, as nobody else has its handle.
    context->initialBitmap = bitmapFromPixels(createPixels({1, 1, 32, true}));
    SelectObject(dc, context->initialBitmap);
    return dc;
}

HDC CreateInformationDC() { return addContext(std::make_unique<RasterSink>()); }

bool DeleteDC(HDC dc) {
    // The recorder is closed while the handle is still registered; after the removal below, it
    // could no longer be found.
    if (const auto ending = contexts().find(dc); ending && ending->recorder()) ending->recorder()->closing();
    auto context = contexts().remove(dc);
    if (!context) return false;
    if (context->initialBitmap) DeleteObject(context->initialBitmap);
    return true;
}

int SaveDC(HDC dc) {
    auto context = contexts().find(dc);
    if (!context) return 0;
    context->record(DrawCall::SaveDC, {});
    return context->save();
}

bool RestoreDC(HDC dc, int state) {
    auto context = contexts().find(dc);
    if (!context || !context->restore(state)) return false;
    // Recorded only after success, so a recording doesn't contain a restore to a state that
    // doesn't exist.
    context->record(DrawCall::RestoreDC, {state});
    return true;
}

int GetDeviceCaps(HDC dc, int cap) {
    auto context = contexts().find(dc);
    if (!context) return 0;
    DeviceInfo device = context->sink().device();
    // Pixels * 25.4 / dots in whole numbers, where half of the divisor is added to round: 1080
    // pixels at 96 dots give (274320 + 480) / 960 = 286.
    auto millimeters = [](int pixels, int dots) { return (pixels * 254 + dots * 5) / (dots * 10); };
    switch (cap) {
    case TECHNOLOGY: return device.technology;
    case HORZSIZE: return millimeters(device.pixels.cx, device.dotsPerInch.cx);
    case VERTSIZE: return millimeters(device.pixels.cy, device.dotsPerInch.cy);
    case HORZRES: return device.pixels.cx;
    case VERTRES: return device.pixels.cy;
    case BITSPIXEL: return device.bitsPerPixel;
    case PLANES: return 1;
    // 1 bit gives 2 colours and 8 bits give 256; for deeper pixels GDI's answer is -1.
    case NUMCOLORS: return device.bitsPerPixel > 8 ? -1 : 1 << device.bitsPerPixel;
    case LINECAPS: return LC_WIDE | 0xEE; // all features for lines
    case RASTERCAPS: return 0x3E99;       // all features for copies, no palette
    case LOGPIXELSX: return device.dotsPerInch.cx;
    case LOGPIXELSY: return device.dotsPerInch.cy;
    case PHYSICALWIDTH: return device.physical.cx;
    case PHYSICALHEIGHT: return device.physical.cy;
    case PHYSICALOFFSETX: return device.offset.x;
    case PHYSICALOFFSETY: return device.offset.y;
    default: return 0;
    }
}
