/*
 * Stores old-format metafiles as checked bytes behind handles, and creates, copies, enumerates and
 * plays them. A drawing context from CreateMetaFile() feeds a WmfRecorder; CloseMetaFile() turns
 * its bytes into a handle through SetMetaFileBitsEx(), which copying uses too. Playing runs
 * through EnumMetaFile(), which first settles the window and then hands over one record after
 * another, and PlayMetaFileRecord() picks the player that suits the handle table.
 */
#include "platform/base/handle_table.h"
#include "platform/graphics/metafiles/measuring_sink.h"
#include "platform/graphics/metafiles/metafile_objects.h"
#include "platform/graphics/metafiles/wmf_recorder.h"
#include "platform/graphics/raster_sink.h"

namespace {
struct OldMetafile {
    std::vector<uint8_t> bits;
    // Points into `bits`, so the bytes must not be changed or moved once this is set.
    WmfFile file; // a view of the bits
};

HandleTable<HMETAFILE, const OldMetafile>& metafiles() {
    static auto* table = new HandleTable<HMETAFILE, const OldMetafile>;
    return *table;
}
} // namespace

HMETAFILE SetMetaFileBitsEx(std::span<const uint8_t> bits) {
    auto metafile = std::make_shared<OldMetafile>();
    metafile->bits.assign(bits.begin(), bits.end());
    // Parses the stored copy, not the caller's span: the view has to outlive this call.
    auto file = openWmf(metafile->bits);
    if (!file) return nullptr;
    metafile->file = *file;
    return metafiles().add(std::move(metafile));
}

std::vector<uint8_t> GetMetaFileBitsEx(HMETAFILE handle) {
    const auto metafile = metafiles().find(handle);
    return metafile ? metafile->bits : std::vector<uint8_t>();
}

HMETAFILE CopyMetaFile(HMETAFILE handle) {
    const auto metafile = metafiles().find(handle);
    return metafile ? SetMetaFileBitsEx(metafile->bits) : nullptr;
}

bool DeleteMetaFile(HMETAFILE handle) { return metafiles().remove(handle) != nullptr; }

HDC CreateMetaFile() {
    auto recorder = std::make_shared<WmfRecorder>();
    // Taken before the pointer is moved into the context, which then owns the recorder.
    WmfRecorder& listener = *recorder;
    auto context = std::make_shared<Context>(std::make_unique<SilentSink>(screenDevice()), std::move(recorder));
    listener.listenTo(*context);
    return contexts().add(std::move(context));
}

HMETAFILE CloseMetaFile(HDC dc) {
    const auto context = contexts().find(dc);
    auto* recorder = context ? dynamic_cast<WmfRecorder*>(context->recorder()) : nullptr;
    if (!recorder) return nullptr;
    // The recorder belongs to the context, so its bytes have to be fetched before DeleteDC().
    const HMETAFILE metafile = SetMetaFileBitsEx(recorder->finish());
    DeleteDC(dc);
    return metafile;
}

// The bounds of the drawing, for metafiles whose records set no window.
static RECT drawnBox(HMETAFILE handle) {
    auto sink = std::make_unique<MeasuringSink>(screenDevice());
    const MeasuringSink& measure = *sink;
    const HDC dc = contexts().add(std::make_shared<Context>(std::move(sink)));
    PlayMetaFile(dc, handle);
    // Copied before DeleteDC(), since the sink that holds the bounds is owned by the context.
    const RECT box = measure.bounds;
    DeleteDC(dc);
    return box;
}

static void placeWindow(HDC dc, HMETAFILE handle, const WmfFile& file) {
    SIZE window;
    GetWindowExtEx(dc, &window);
    const bool callerSaysNone = window.cx == 1 && window.cy == 1;
    // A placement in the file wins over any window. Without one, the drawing is measured only if
    // neither the file nor the caller gives a window; an extent of 1 x 1 counts as none from the
    // caller.
    if (!file.placement && (file.window != SIZE() || !callerSaysNone)) return;
    const RECT box = file.placement ? *file.placement : drawnBox(handle);
    SetWindowOrgEx(dc, box.left, box.top);
    SetWindowExtEx(dc, box.width(), box.height());
}

bool EnumMetaFile(HDC dc, HMETAFILE handle, const std::function<bool(HDC, MetaHandles&, const MetaRecord&)>& each) {
    const auto metafile = metafiles().find(handle);
    if (!metafile || !contexts().find(dc) || !each) return false;
    POINT origin;
    GetViewportOrgEx(dc, &origin);
    MetaHandleTable table(dc, metafile->file.objectCount, origin);
    if (table.placed) placeWindow(dc, handle, metafile->file);
    // A copy, because reading consumes it from the front; the stored metafile can be played again.
    auto records = metafile->file.records;
    while (const auto record = nextWmfRecord(records))
        if (!each(dc, table, *record)) return false;
    return true;
}

// If a record can't be played, the rest of the picture is drawn nevertheless.
bool PlayMetaFile(HDC dc, HMETAFILE handle) {
    return EnumMetaFile(dc, handle, [](HDC target, MetaHandles& handles, const MetaRecord& record) {
        PlayMetaFileRecord(target, handles, record);
        return true;
    });
}

bool PlayMetaFileRecord(HDC dc, MetaHandles& handles, const MetaRecord& record) {
    return handles.enhanced ? playEnhancedRecord(dc, handles, record) : playOldRecord(dc, handles, record);
}
