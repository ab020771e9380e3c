/*
 * Keeps enhanced metafiles in memory behind handles, and records and plays them. Loading parses
 * the header once and stores it beside the bytes; copying, playing and frame queries work from
 * that pair. A recording context pairs an EmfRecorder with a MeasuringSink, and closing it sends
 * the recorded bytes through the same loading function. Playing saves the target's state, sets
 * defaults and a mapping, passes the records in order to a callback, and restores the state.
 */
#include <cmath>

#include "platform/base/handle_table.h"
#include "platform/base/numbers.h"
#include "platform/graphics/metafiles/emf_recorder.h"
#include "platform/graphics/metafiles/emf_state.h"
#include "platform/graphics/metafiles/measuring_sink.h"
#include "platform/graphics/metafiles/metafile_objects.h"
#include "platform/graphics/metafiles/recorded_size.h"
#include "platform/graphics/raster_sink.h"

namespace {
struct EnhancedMetafile {
    std::vector<uint8_t> bits;
    EmfHeader header;
};

HandleTable<HENHMETAFILE, EnhancedMetafile>& metafiles() {
    // Never deleted, so it stays usable while static objects are destroyed at exit.
    static auto* table = new HandleTable<HENHMETAFILE, EnhancedMetafile>;
    return *table;
}

// Without this, the caller's pen, colours and modes would show wherever the records don't set
// their own. EnumEnhMetaFile calls it after SaveDC, so RestoreDC undoes it.
void useDefaults(HDC dc) {
    SelectObject(dc, GetStockPen(StockPen::Black));
    SelectObject(dc, GetStockBrush(StockBrush::White));
    SelectObject(dc, GetInterfaceFont());
    SetROP2(dc, R2_COPYPEN);
    SetBkMode(dc, OPAQUE);
    SetBkColor(dc, RGB(255, 255, 255));
    SetTextColor(dc, RGB(0, 0, 0));
    SetPolyFillMode(dc, ALTERNATE);
    SetTextAlign(dc, TA_LEFT | TA_TOP);
    SetTextCharacterExtra(dc, 0);
}

// Maps pixels of the reference device to the units of the rectangle.
Matrix frameOnto(const EmfHeader& header, const RECT& rect) {
    const double unitsX = header.pixelsPerUnitX(), unitsY = header.pixelsPerUnitY();
    const double width = double(header.frame.right) - header.frame.left,
                 height = double(header.frame.bottom) - header.frame.top;
    // For a frame from 100 to 300 with 0.5 pixels per unit and a rectangle from 0 to 200, the
    // scale is 200 / (200 * 0.5) = 2 and the offset 0 - 100 * 0.5 * 2 = -100. Pixel 50, the
    // frame's left edge, lands on 0.
    const double x = rect.width() / (width * unitsX), y = rect.height() / (height * unitsY);
    return {x, 0, 0, y, rect.left - header.frame.left * unitsX * x, rect.top - header.frame.top * unitsY * y};
}
} // namespace

HENHMETAFILE SetEnhMetaFileBits(std::vector<uint8_t>&& bits) {
    const auto header = readEmfHeader(bits);
    if (!header) return nullptr;
    return metafiles().add(std::make_shared<EnhancedMetafile>(EnhancedMetafile{std::move(bits), *header}));
}

HENHMETAFILE SetEnhMetaFileBits(std::span<const uint8_t> bits) {
    // The temporary selects the overload that takes the bytes over; passing the span on would call
    // this function again.
    return SetEnhMetaFileBits(std::vector<uint8_t>(bits.begin(), bits.end()));
}

std::vector<uint8_t> GetEnhMetaFileBits(HENHMETAFILE handle) {
    const auto metafile = metafiles().find(handle);
    return metafile ? metafile->bits : std::vector<uint8_t>();
}

std::vector<uint8_t> TakeEnhMetaFileBits(HENHMETAFILE handle) {
    const auto metafile = metafiles().remove(handle);
    if (!metafile) return {};
    // A playback in progress is a second owner, and its records are spans into these bytes, so
    // they must not be moved away.
    return metafile.use_count() == 1 ? std::move(metafile->bits) : metafile->bits;
}

HENHMETAFILE CopyEnhMetaFile(HENHMETAFILE handle) {
    const auto metafile = metafiles().find(handle);
    return metafile ? metafiles().add(std::make_shared<EnhancedMetafile>(*metafile)) : nullptr;
}

bool DeleteEnhMetaFile(HENHMETAFILE handle) { return metafiles().remove(handle) != nullptr; }

HDC CreateEnhMetaFile(HDC reference, const RECT* frame) {
    const auto like = contexts().find(reference);
    auto recorder = std::make_shared<EmfRecorder>();
    EmfRecorder& listener = *recorder;
    auto context = std::make_shared<Context>(
        std::make_unique<MeasuringSink>(like ? like->sink().device() : screenDevice(), frame), std::move(recorder));
    listener.listenTo(*context);
    return contexts().add(std::move(context));
}

HENHMETAFILE CloseEnhMetaFile(HDC dc) {
    const auto context = contexts().find(dc);
    auto* recorder = context ? dynamic_cast<EmfRecorder*>(context->recorder()) : nullptr;
    if (!recorder) return nullptr;
    // An unchecked cast: it relies on a context with an EmfRecorder having a MeasuringSink, as
    // CreateEnhMetaFile sets up.
    const auto& sink = static_cast<const MeasuringSink&>(context->sink());
    const HENHMETAFILE metafile = SetEnhMetaFileBits(recorder->finish(sink.frame, sink.bounds));
    // The context goes even if the recorded bytes were rejected, so the handle is used up either
    // way.
    DeleteDC(dc);
    return metafile;
}

size_t GetRecordedSize(HDC dc) {
    const auto context = contexts().find(dc);
    const auto* recorder = context ? dynamic_cast<const EmfRecorder*>(context->recorder()) : nullptr;
    return recorder ? recorder->size() : 0;
}

bool EnumEnhMetaFile(HDC dc, HENHMETAFILE handle, const RECT& rect,
                     const std::function<bool(HDC, MetaHandles&, const MetaRecord&)>& each) {
    const auto metafile = metafiles().find(handle);
    if (!metafile || !contexts().find(dc) || !each) return false;
    const EmfHeader& header = metafile->header;
    // frameOnto divides by the frame's width and height.
    if (header.frame.right == header.frame.left || header.frame.bottom == header.frame.top) return false;
    const int state = SaveDC(dc);
    RECT target = rect;
    int units = 1;
    if (GetDeviceCaps(dc, TECHNOLOGY) != DT_METAFILE) {
        // Sixteenths of a pixel, so that small pictures with large units keep their shapes.
        units = 16;
        // Converted while the caller's mapping still applies. A corner on device pixel 10 becomes
        // 160, which the new mapping of 16 units per pixel puts back on pixel 10.
        POINT corners[] = {{rect.left, rect.top}, {rect.right, rect.bottom}};
        LPtoDP(dc, corners);
        target = {corners[0].x * units, corners[0].y * units, corners[1].x * units, corners[1].y * units};
        SetMapMode(dc, MM_ANISOTROPIC);
        SetWindowOrgEx(dc, 0, 0);
        SetViewportOrgEx(dc, 0, 0);
        SetWindowExtEx(dc, units, units);
        SetViewportExtEx(dc, 1, 1);
    }
    useDefaults(dc);
    bool finished = true;
    {
        // The table must be destroyed before RestoreDC below: its destructor returns to the first
        // state that the records saved, and that number is void once the outer state is restored.
        const Matrix onto = frameOnto(header, target);
        // Rounds the brush origin to whole device pixels, halves upwards: 168 sixteenths are 10.5
        // pixels and give 11.
        const auto pixel = [units](double at) { return cut(std::floor(at / units + 0.5)); };
        MetaHandleTable table(dc, std::max<size_t>(header.handleCount, 1), {pixel(onto.dx), pixel(onto.dy)});
        table.enhanced = std::make_unique<EmfState>(header, onto, units, dc);
        std::span<const uint8_t> records = metafile->bits;
        while (const auto record = nextEmfRecord(records))
            if (!(finished = each(dc, table, *record))) break;
    }
    RestoreDC(dc, state);
    return finished;
}

bool PlayEnhMetaFile(HDC dc, HENHMETAFILE metafile, const RECT& rect) {
    // Returns true whatever the record's result, so one that can't be played doesn't end the
    // picture.
    return EnumEnhMetaFile(dc, metafile, rect, [](HDC target, MetaHandles& handles, const MetaRecord& record) {
        PlayMetaFileRecord(target, handles, record);
        return true;
    });
}

bool GetEnhMetaFileFrame(HENHMETAFILE handle, RECT* frame, RECT* bounds) {
    const auto metafile = metafiles().find(handle);
    if (!metafile) return false;
    if (frame) *frame = metafile->header.frame;
    if (bounds) *bounds = metafile->header.bounds;
    return true;
}
