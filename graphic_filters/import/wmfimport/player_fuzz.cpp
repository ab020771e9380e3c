// Plays any bytes as an enhanced metafile, on a driver that draws.
#include "graphic_filters/framework/export_run.h"
#include "graphic_filters/framework/picture_recorder.h"

namespace {
struct RecordingDevice : DeviceDriver {
    PictureRecorder recorder;
    int perform(const Operation& operation) override { return recorder.perform(operation); }
};
} // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    std::vector<GraphicPage> pages;
    pages.push_back({SetEnhMetaFileBits({data, size}), {0, 0, 400, 300}, 96, {}});
    if (!pages[0].picture) return 0;
    RecordingDevice device;
    ImportFile(pages, device, nullptr);
    return 0;
}
