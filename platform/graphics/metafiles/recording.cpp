#include <cmath>

#include "platform/graphics/metafiles/recorder.h"
#include "platform/graphics/metafiles/wmf_file.h"
#include "platform/graphics/raster_sink.h"
#include "platform/graphics/silent_sink.h"

namespace {
SIZE densityOf(SIZE pixels, double inchesWide, double inchesHigh) {
    const auto density = [](int length, double inches) {
        return int(std::lround(std::clamp(length / std::max(inches, 1e-3), 1.0, 1e6)));
    };
    return {density(pixels.cx, inchesWide), density(pixels.cy, inchesHigh)};
}

// Without a placement header, a unit of the window counts as a pixel of the screen.
SIZE densityOf(HMETAFILE metafile, SIZE pixels, const RECT& callersWindow) {
    const std::vector<uint8_t> bits = GetMetaFileBitsEx(metafile);
    const auto file = openWmf(bits);
    if (file && file->placement && file->unitsPerInch > 0)
        return densityOf(pixels, std::abs(file->placement->width()) / file->unitsPerInch,
                         std::abs(file->placement->height()) / file->unitsPerInch);
    constexpr double dotsPerInch = 96;
    SIZE window = file ? file->window : SIZE();
    if (window == SIZE()) window = callersWindow.empty() ? pixels : SIZE{callersWindow.width(), callersWindow.height()};
    return densityOf(pixels, window.cx / dotsPerInch, window.cy / dotsPerInch);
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

bool RecordMetaFile(Recorder& recorder, HMETAFILE metafile, SIZE size, const RECT& window) {
    const HDC dc = CreateRecordingDC(recorder, size, densityOf(metafile, size, window));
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
    constexpr double unitsPerInch = 2540;
    const HDC dc = CreateRecordingDC(recorder, size,
                                     densityOf(size, (double(frame.right) - frame.left) / unitsPerInch,
                                               (double(frame.bottom) - frame.top) / unitsPerInch));
    const bool played = PlayEnhMetaFile(dc, metafile, {0, 0, size.cx, size.cy});
    DeleteDC(dc);
    return played;
}
