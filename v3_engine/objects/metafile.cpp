/*
 * Keeps a Windows metafile as plain bytes and makes a new handle from them for each use. Drawing
 * goes through an enhanced metafile, which can be played into any frame. Curves and lines come
 * from shapesOf(), which replays the metafile as objects. Conversion tries a translucent picture
 * first, then sends shapes for a mirrored frame, and otherwise hands over the metafile itself.
 */
#include "v3_engine/objects/metafile.h"

#include "drawing/render/metafile_import.h"
#include "v3_engine/base/archive.h"
#include "v3_engine/conversion/conversion.h"
#include "v3_engine/objects/metafile_shapes.h"
#include "v3_engine/objects/polyline.h"
#include "v3_engine/painting/painter.h"

namespace {
const PersistentClass<CV3Metafile> metafiles("metafile");
}

void CV3Metafile::Exchange(CV3Archive& archive, uint32_t version) {
    CV3PictureShape::Exchange(archive, version);
    archive.Lengths(extent.left, extent.top, extent.right, extent.bottom);
    // The same lines write and read. When reading, Value() replaces the size, and the bytes are
    // resized before they are filled. A negative size counts as 0, since it would become a huge
    // number as size_t.
    auto size = int32_t(bits.size());
    archive.Value(size);
    bits.resize(archive.Fitting(size_t(std::max(size, 0)), 1));
    archive.Bytes(bits.data(), bits.size());
}

Owned<HMETAFILE> CV3Metafile::GetMetafile() const { return bits.empty() ? nullptr : SetMetaFileBitsEx(bits); }

void CV3Metafile::SetMetafile(Owned<HMETAFILE> metafile, const RECT& window) {
    // The bytes are a copy, so the handle can be deleted when this returns.
    bits = metafile ? GetMetaFileBitsEx(metafile) : std::vector<uint8_t>();
    extent = window;
}

std::vector<std::shared_ptr<CV3Object>> CV3Metafile::ConvertToCurves() const {
    const Owned<HMETAFILE> metafile = GetMetafile();
    if (!metafile) return {};
    return shapesOf(metafile, extent, GetCorners(), GetDocument());
}

void CV3Metafile::AddLinesTo(Lines& lines) const {
    const Owned<HMETAFILE> metafile = GetMetafile();
    if (!metafile) return;
    // Without a document, since views call this on their threads, and no picture may be added to it meanwhile.
    constexpr CV3DocData* none = nullptr;
    for (const auto& shape : shapesOf(metafile, extent, GetCorners(), none))
        if (const auto* line = dynamic_cast<const CV3Polyline*>(shape.get())) line->AddLinesTo(lines);
}

bool CV3Metafile::ConvertToTransport(V3Conversion& to) const {
    Owned<HMETAFILE> metafile = GetMetafile();
    if (!metafile) return false;
    if (SendTranslucent(to, [&](HDC dc, const RECT& pixels) { PlayEnhMetaFile(dc, getEnhanced(), pixels); }))
        return true;
    // The frame is mirrored if its upper right corner is left of the upper left one, or its lower
    // left corner is above it. With x = 100 for the first corner and 0 for the second, 100 > 0
    // holds.
    if (const Frame& frame = GetCorners(); frame[0].x > frame[1].x || frame[0].y > frame[3].y) {
        // The receiver can't mirror metafiles.
        const bool isGroup = to.PutMark(recordGroupBegin);
        for (const auto& shape : ConvertToCurves())
            shape->ConvertToTransport(to);
        // The end mark is sent only if the begin mark was taken, so that the marks stay paired.
        return !isGroup || to.PutMark(recordContainerEnd);
    }
    const ShapeStyles styles{.transparency = to.SendTransparency(*this)};
    // The record just borrows the handle. If Put() refuses it, `metafile` still owns and deletes
    // it.
    const MetafileReference body{.handle = HMETAFILE(metafile), .extent = extent};
    const bool isTaken = to.Put(makeShapeRecord(recordMetafile, to.Place(GetCorners()), body, styles.references()));
    if (isTaken) metafile.release(); // the receiver owns it now
    return isTaken;
}

// Enhanced metafiles can be played into any rectangle. Old ones may set a viewport in pixels, which would be wrong if
// they were played directly into another metafile.
Owned<HENHMETAFILE> CV3Metafile::getEnhanced() const {
    const Owned<HMETAFILE> metafile = GetMetafile();
    if (!metafile) return nullptr;
    // CreateEnhMetaFile() takes its frame in hundredths of a millimetre: a screen 500 mm wide
    // gives 50000.
    constexpr int frameUnitsPerMillimetre = 100;
    // The frame is as large as the screen, so that its pixels fill it exactly.
    const HDC screen = CreateInformationDC();
    const RECT frame = {0, 0, GetDeviceCaps(screen, HORZSIZE) * frameUnitsPerMillimetre,
                        GetDeviceCaps(screen, VERTSIZE) * frameUnitsPerMillimetre};
    const SIZE pixels = {GetDeviceCaps(screen, HORZRES), GetDeviceCaps(screen, VERTRES)};
    DeleteDC(screen);
    const HDC dc = CreateEnhMetaFile(nullptr, &frame);
    // Has to come before the extents, which Windows ignores in mapping modes with a fixed scale.
    SetMapMode(dc, MM_ANISOTROPIC);
    SetWindowOrgEx(dc, extent.left, extent.top);
    // Windows refuses an extent of 0, so at least 1 is set.
    SetWindowExtEx(dc, std::max(std::abs(extent.width()), 1), std::max(std::abs(extent.height()), 1));
    SetViewportExtEx(dc, pixels.cx, pixels.cy);
    PlayMetaFile(dc, metafile);
    // Closing also ends the device context, so there is no DeleteDC() for it.
    return CloseEnhMetaFile(dc);
}

bool CV3Metafile::Draw(CV3Painter& painter) const {
    // A missing or damaged metafile gives null here. Its frame is then drawn with a cross, and
    // that counts as drawn too.
    const Owned<HENHMETAFILE> shown = getEnhanced();
    if (shown)
        painter.DrawPlayed(GetCorners(), [&](HDC dc, const RECT& pixels) { PlayEnhMetaFile(dc, shown, pixels); });
    else
        painter.DrawCross(GetCorners());
    return true;
}
