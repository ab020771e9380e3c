#include "drawing/render/metafile_import.h"

#include <algorithm>
#include <map>

#include "drawing/document/draw_object.h"
#include "drawing/document/object_records.h"
#include "drawing/files/record_receiver.h"
#include "drawing/geometry/boolean.h"
#include "drawing/geometry/bounds.h"
#include "drawing/geometry/dashes.h"
#include "drawing/geometry/packed_outline.h"
#include "drawing/objects/picture.h"
#include "drawing/objects/styles.h"
#include "platform/base/exported.h"
#include "platform/base/numbers.h"
#include "platform/graphics/gdi.h"
#include "platform/graphics/metafiles/metafile.h"
#include "platform/graphics/shape_listener.h"
#include "platform/objects/png.h"

namespace {

// Puts what is drawn into the sink, one object for each shape and picture.
class ShapeWriter {
public:
    ShapeWriter(IVnxRecordSink& sink, uint32_t flags, void* context, const RECT& target, double scale)
        : sink(sink)
        , flags(flags)
        , context(context)
        , target(target)
        , scale(scale) {}

    void add(const HeardShape& shape) {
        if (FAILED(result)) return;
        OutlineHolder outline = outlineOf(shape);
        if (!outline || outline->count == 0) return;
        const int32_t fill = shape.inside ? fillStyle(*shape.inside) : -1;
        const int32_t pen = shape.line ? penStyle(*shape.line) : -1;
        if (SUCCEEDED(result)) putCurve(*outline, fill, pen);
    }
    void add(const HeardPicture& picture) {
        if (FAILED(result)) return;
        const std::vector<uint8_t> file = writePng(*picture.pixels, picture.hasAlpha);
        RecordBlock style(pictureRecordSize(file));
        writePictureRecord(style.data(), file);
        put(style.header());
        const StyleReference references[] = {{style.header()->ownStyle, bitmapRole}};
        const POINT first = place({toFixed(picture.place.left), toFixed(picture.place.top)}),
                    last = place({toFixed(picture.place.right), toFixed(picture.place.bottom)});
        RecordBlock block =
            makeShapeRecord(recordBitmap, frameAround({first.x, first.y, last.x, last.y}), BitmapBody(), references);
        put(block.header());
    }
    void putMark(uint32_t code) {
        RecordBlock block(sizeof(tagVNXTRANSPORTHEADER));
        RecordWriter(block.data(), code, sizeof(tagVNXTRANSPORTHEADER));
        put(block.header());
    }
    HRESULT result = S_OK;

private:
    POINT place(FixedPoint point) const {
        return {cutHalf(target.left + point.x * scale / fixedOne), cutHalf(target.top + point.y * scale / fixedOne)};
    }

    OutlineHolder outlineOf(const HeardShape& shape) const {
        std::vector<Path> paths;
        for (const Contour& contour : shape.outline) {
            if (contour.points.size() < 2) continue;
            Path path;
            path.closed = contour.closed || shape.inside;
            for (const FixedPoint point : contour.points)
                if (const POINT at = place(point); path.points.empty() || path.points.back() != at)
                    path.add(at, nodeLine);
            if (path.closed && path.points.front() != path.points.back()) path.add(path.points.front(), nodeLine);
            if (path.points.size() < 2) continue;
            path.flags.back() = nodeEnd;
            paths.push_back(std::move(path));
        }
        if (paths.empty()) return {};
        OutlineHolder outline = toOutline(paths);
        const POINT corners[] = {place({toFixed(shape.clip.left), toFixed(shape.clip.top)}),
                                 place({toFixed(shape.clip.right), toFixed(shape.clip.bottom)})};
        RECT box;
        GetMPPLineBoundRect(outline.get(), &box, 0);
        const bool isWhole = box.left >= corners[0].x && box.top >= corners[0].y && box.right <= corners[1].x &&
                             box.bottom <= corners[1].y;
        if (isWhole) return outline;
        Path window;
        window.closed = true;
        for (const POINT corner : {corners[0], {corners[1].x, corners[0].y}, corners[1], {corners[0].x, corners[1].y}})
            window.add(corner, nodeLine);
        window.add(corners[0], nodeEnd);
        return OutlineHolder(MegaPPLineBoolean(outline.get(), toOutline(window).get(), opIntersect));
    }

    void put(tagVNXTRANSPORTHEADER* record) {
        if (const HRESULT answer = sink.PutRecord(record, flags, context); FAILED(answer)) result = answer;
    }

    // Shapes that look alike share their styles.
    template <typename Data>
    int32_t style(const CLSID& id, const Data& data) {
        const std::string key(reinterpret_cast<const char*>(&data), sizeof data);
        if (const auto known = styles.find(key); known != styles.end()) return known->second;
        const auto made = makeStyle(id, &data, sizeof data);
        uint32_t size = 0;
        if (!made || FAILED(made->GetDataSize(&size))) return -1;
        RecordBlock block(size);
        made->ReadData(size, block.data());
        put(block.header());
        return styles[key] = block.header()->ownStyle;
    }
    int32_t fillStyle(COLORREF color) {
        tagVNXFILLSTYLEDATA fill;
        fill.kind = tagVNXFILLSTYLEDATA::solid;
        fill.setColor({0, color, 0});
        return style(CLSID_VnxFillStyle, fill);
    }
    int32_t penStyle(const HeardShape::Line& line) {
        tagVNXPENSTYLEDATA pen;
        pen.color.color = line.color;
        pen.width = std::max(cutHalf(line.width * scale), 1);
        pen.cap = line.style & PS_ENDCAP_FLAT ? 0 : line.style & PS_ENDCAP_SQUARE ? 1 : 2;
        pen.join = line.style & PS_JOIN_MITER   ? tagVNXPENSTYLEDATA::miter
                   : line.style & PS_JOIN_BEVEL ? tagVNXPENSTYLEDATA::bevel
                                                : tagVNXPENSTYLEDATA::round;
        std::vector<int> dashes;
        for (const double dash : line.dashes)
            dashes.push_back(std::max(cutHalf(dash * scale), 1));
        if (!dashes.empty()) {
            pen.dash[0] = pen.dash[1] = 0;
            PatternFromDashes(&pen, dashes.data(), int(dashes.size()), 0);
        }
        return style(CLSID_VnxPenStyle, pen);
    }

    void putCurve(const tagMEGAPPLINE& outline, int32_t fill, int32_t pen) {
        auto record = makeCurveRecord(outline, ShapeStyles{.fill = fill, .pen = pen}.references());
        if (record) put(record->header());
    }

    IVnxRecordSink& sink;
    const uint32_t flags;
    void* const context;
    const RECT target;
    const double scale; // document units for a pixel
    std::map<std::string, int32_t> styles;
};

RECT frameOf(const tagVNXTRANSPORTHEADER& record) {
    ObjectFrame corners;
    POINT ends[2];
    if (!readFrame(record, corners)) return {};
    GetPointsBounds(corners.data(), 4, ends);
    return {ends[0].x, ends[0].y, ends[1].x, ends[1].y};
}

// Plays the picture so large that nothing of it is lost, and groups what comes out.
template <typename Play>
HRESULT import(const tagVNXTRANSPORTHEADER& record, IVnxRecordSink& sink, uint32_t flags, void* context, Play play) {
    return exported(
        [&]() -> HRESULT {
            constexpr double finest = 1 << 16; // pixels on the longer side
            const RECT target = frameOf(record);
            if (target.empty()) return E_INVALIDARG;
            const double longer = std::max(double(target.right) - target.left, double(target.bottom) - target.top);
            const double scale = std::max(1.0, longer / finest);
            const SIZE pixels = {std::max(cutHalf(target.width() / scale), 1),
                                 std::max(cutHalf(target.height() / scale), 1)};
            ShapeWriter writer(sink, flags, context, target, scale);
            const HDC dc = CreateListeningDC(pixels, {[&](HeardShape&& shape) { writer.add(shape); },
                                                      [&](HeardPicture&& picture) { writer.add(picture); },
                                                      {}});
            if (!dc) return E_OUTOFMEMORY;
            writer.putMark(recordGroupBegin);
            play(dc, pixels);
            writer.putMark(recordContainerEnd);
            DeleteDC(dc);
            return writer.result;
        },
        E_OUTOFMEMORY);
}
} // namespace

HRESULT ImportEmf(const tagVNXTRANSPORTHEADER& record, IVnxRecordSink& sink, uint32_t flags, void* context) {
    MetafileReference reference;
    if (!readRecord(record, metafileReferenceStart, reference) || !reference.handle) return E_INVALIDARG;
    const auto metafile = reinterpret_cast<HENHMETAFILE>(const_cast<void*>(reference.handle));
    const HRESULT result = import(record, sink, flags, context, [&](HDC dc, SIZE pixels) {
        PlayEnhMetaFile(dc, metafile, {0, 0, pixels.cx, pixels.cy});
    });
    if (SUCCEEDED(result)) DeleteEnhMetaFile(metafile);
    return result;
}

HRESULT ImportWmfAsEmf(const tagVNXTRANSPORTHEADER& record, IVnxRecordSink& sink, uint32_t flags, void* context) {
    MetafileReference reference;
    if (!readRecord(record, metafileReferenceStart, reference) || !reference.handle) return E_INVALIDARG;
    const auto metafile = reinterpret_cast<HMETAFILE>(const_cast<void*>(reference.handle));
    const HRESULT result = import(record, sink, flags, context, [&](HDC dc, SIZE pixels) {
        SetMapMode(dc, MM_ANISOTROPIC);
        SetWindowOrgEx(dc, reference.extent.left, reference.extent.top);
        if (!reference.extent.empty()) SetWindowExtEx(dc, reference.extent.width(), reference.extent.height());
        SetViewportExtEx(dc, pixels.cx, pixels.cy);
        PlayMetaFile(dc, metafile);
    });
    if (SUCCEEDED(result)) DeleteMetaFile(metafile);
    return result;
}

namespace {
HRESULT importAny(const tagVNXTRANSPORTHEADER& record, IVnxRecordSink& sink, uint32_t flags, void* context) {
    uint32_t isEnhanced = 0;
    if (!readRecord(record, metafileReferenceStart, isEnhanced)) return E_INVALIDARG;
    return (isEnhanced ? ImportEmf : ImportWmfAsEmf)(record, sink, flags, context);
}
[[maybe_unused]] const bool imports = (importMetafile = importAny);
} // namespace
