#include "platform/graphics/metafiles/recorder.h"
#include "platform/graphics/raster_sink.h"
#include "platform/graphics/silent_sink.h"

HDC CreateRecordingDC(Recorder& recorder, SIZE pixels) {
    DeviceInfo device = screenDevice();
    device.pixels = pixels;
    // The caller keeps the recorder.
    const HDC dc = contexts().add(std::make_shared<Context>(
        std::make_unique<SilentSink>(device), std::shared_ptr<Recorder>(std::shared_ptr<void>(), &recorder)));
    recorder.opened(dc);
    return dc;
}

bool RecordMetaFile(Recorder& recorder, HMETAFILE metafile, SIZE size) {
    const HDC dc = CreateRecordingDC(recorder, size);
    SetMapMode(dc, MM_ANISOTROPIC);
    SetViewportExtEx(dc, size.cx, size.cy);
    const bool played = PlayMetaFile(dc, metafile);
    DeleteDC(dc);
    return played;
}

bool RecordEnhMetaFile(Recorder& recorder, HENHMETAFILE metafile, SIZE size) {
    const HDC dc = CreateRecordingDC(recorder, size);
    const bool played = PlayEnhMetaFile(dc, metafile, {0, 0, size.cx, size.cy});
    DeleteDC(dc);
    return played;
}
