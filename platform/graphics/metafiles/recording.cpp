/*
 * Opens contexts that pass drawing calls to a recorder, and plays metafiles into them. Both play
 * functions derive a resolution from the picture's physical size where it is known, create the
 * context, play the metafile scaled to the requested size and delete the context, which ends the
 * recording even if playing failed.
 */
#include <cmath>

#include "platform/graphics/metafiles/recorder.h"
#include "platform/graphics/metafiles/wmf_file.h"
#include "platform/graphics/raster_sink.h"
#include "platform/graphics/silent_sink.h"

namespace {
// Divides pixels by inches, so 1000 pixels on 2 inches give 500. The lower limit for the inches
// prevents a division by zero for an empty frame, and the clamp keeps the result within an int.
SIZE densityOf(SIZE pixels, double inchesWide, double inchesHigh) {
    const auto density = [](int length, double inches) {
        return int(std::lround(std::clamp(length / std::max(inches, 1e-3), 1.0, 1e6)));
    };
    return {density(pixels.cx, inchesWide), density(pixels.cy, inchesHigh)};
}

SIZE densityOf(HMETAFILE metafile, SIZE pixels, int callersDotsPerInch) {
    const std::vector<uint8_t> bits = GetMetaFileBitsEx(metafile);
    const auto file = openWmf(bits);
    if (!file || !file->placement || file->unitsPerInch <= 0) return {callersDotsPerInch, callersDotsPerInch};
    return densityOf(pixels, std::abs(file->placement->width()) / file->unitsPerInch,
                     std::abs(file->placement->height()) / file->unitsPerInch);
}
} // namespace

HDC CreateRecordingDC(Recorder& recorder, SIZE pixels, SIZE dotsPerInch) {
    DeviceInfo device = screenDevice();
    device.pixels = pixels;
    device.dotsPerInch = dotsPerInch;
    // Without ownership: the recorder belongs to the caller.
    const std::shared_ptr<Recorder> borrowed(std::shared_ptr<void>(), &recorder);
    const HDC dc = contexts().add(std::make_shared<Context>(std::make_unique<SilentSink>(device), borrowed));
    recorder.opened(dc);
    return dc;
}

bool RecordMetaFile(Recorder& recorder, HMETAFILE metafile, SIZE size, const RECT& window, int dotsPerInch) {
    const HDC dc = CreateRecordingDC(recorder, size, densityOf(metafile, size, dotsPerInch));
    // The map mode comes first, because window and viewport extents have no effect in the fixed
    // modes.
    SetMapMode(dc, MM_ANISOTROPIC);
    if (!window.empty()) {
        SetWindowOrgEx(dc, window.left, window.top);
        SetWindowExtEx(dc, window.width(), window.height());
    }
    SetViewportExtEx(dc, size.cx, size.cy);
    const bool played = PlayMetaFile(dc, metafile);
    DeleteDC(dc);
    return played;
}

bool RecordEnhMetaFile(Recorder& recorder, HENHMETAFILE metafile, SIZE size) {
    RECT frame;
    if (!GetEnhMetaFileFrame(metafile, &frame, nullptr)) return false;
    // Frames are measured in hundredths of a millimetre. A frame 5000 wide is 1.97 inches, so
    // 19200 pixels give 9754 dots per inch.
    constexpr double unitsPerInch = 2540;
    const HDC dc = CreateRecordingDC(recorder, size,
                                     densityOf(size, (double(frame.right) - frame.left) / unitsPerInch,
                                               (double(frame.bottom) - frame.top) / unitsPerInch));
    const bool played = PlayEnhMetaFile(dc, metafile, {0, 0, size.cx, size.cy});
    DeleteDC(dc);
    return played;
}
