/*
 * Shows an object of another program by the picture kept in its storage within the document.
 * GetPicture() opens that storage and asks for a picture of the frame's size. Painting goes
 * through getShown(), which keeps the result, while conversion gets a new picture whose handle can
 * be given away. A move to another document copies the storage.
 */
#include "v3_engine/objects/embedded_object.h"

#include <mutex>

#include "drawing/render/metafile_import.h"
#include "v3_engine/base/archive.h"
#include "v3_engine/conversion/conversion.h"
#include "v3_engine/document/document_data.h"
#include "v3_engine/objects/presentation.h"
#include "v3_engine/painting/painter.h"

namespace {
const PersistentClass<CV3OleObject> embeddedObjects("embedded object");
}

void CV3OleObject::Exchange(CV3Archive& archive, uint32_t version) {
    CV3PictureShape::Exchange(archive, version);
    archive.Text(storageName);
    // The kept picture belongs to the former storage name, so the next painting has to read again.
    if (archive.IsLoading()) isRead = false;
    archive.Block(format.data(), format.size());
    archive.Unused();
}

void CV3OleObject::SetDocument(CV3DocData* to) {
    // Must be asked before the base class sets the new document, or the source of the copy would
    // be lost.
    CV3DocData* from = GetDocument();
    CV3PictureShape::SetDocument(to);
    // There is nothing to copy when the object enters its first document, leaves one or stays
    // where it is.
    if (!from || !to || from == to || storageName.empty()) return;
    Holder<IStorage> old, copy;
    std::string name;
    if (FAILED(from->embedded.Open(storageName, old)) || FAILED(to->embedded.Create(copy, name))) return;
    old->CopyTo(copy.get());
    // The new document chose its own name for the copy, and the old name means nothing there.
    storageName = name;
}

void CV3OleObject::Reshape(const Frame& to, const CV3Place* undo) {
    // The flip between the old and the new corners is applied to the new ones once more. Both
    // cancel out, and the picture stays the right way round.
    SetCorners(flipped(to, flipBetween(GetCorners(), to)), undo);
}
void CV3OleObject::MapRect(const RECT& from, const RECT& to, const CV3Place* undo) {
    Frame frame = GetCorners();
    for (POINT& corner : frame)
        corner = mapPointBetweenRects(from, to, corner);
    Reshape(frame, undo);
}
void CV3OleObject::Mirror(POINT a, POINT b, const CV3Place* undo) {
    if (flipBetween(a, b) == Flip::none) return;
    Frame frame = GetCorners();
    for (POINT& corner : frame)
        corner = reflectAcrossLine(a, b, corner);
    Reshape(frame, undo);
}

Owned<HENHMETAFILE> CV3OleObject::GetPicture() const {
    static std::mutex reading; // a storage can only be opened once at a time
    const std::lock_guard lock(reading);
    Holder<IStorage> storage;
    if (!GetDocument() || FAILED(GetDocument()->embedded.Open(storageName, storage))) return nullptr;
    constexpr int perHundredth = 10; // about as many document units are a hundredth of a millimetre
    const CV3Bounds& frame = GetShapeBounds();
    // The size is wanted in hundredths of a millimetre: a frame 30000 units wide asks for 3000.
    return presentationOf(*storage, {frame.Width() / perHundredth, frame.Height() / perHundredth});
}

bool CV3OleObject::ConvertToTransport(V3Conversion& to) const {
    Owned<HENHMETAFILE> picture = GetPicture();
    if (!picture) return false;
    // If the translucent way succeeds, the picture has merely been played, and its owner here
    // deletes it on return.
    if (SendTranslucent(to, [&](HDC dc, const RECT& pixels) { PlayEnhMetaFile(dc, picture, pixels); })) return true;
    const MetafileReference body{.isEnhanced = 1, .handle = HENHMETAFILE(picture)};
    const bool isTaken = to.Put(makeShapeRecord(recordMetafile, to.Place(GetCorners()), body, {}));
    // If the record is refused, the handle stays here and is deleted on return.
    if (isTaken) picture.release(); // the receiver owns it now
    return isTaken;
}

HENHMETAFILE CV3OleObject::getShown() const {
    // This mutex can't be the one in GetPicture(), which is locked while this one is held; a
    // thread can't lock the same std::mutex twice.
    static std::mutex making;
    const std::lock_guard lock(making);
    // The flag is set even if no picture is found, so a failed reading isn't repeated at every
    // painting. The handle stays with the object, and callers must not delete it.
    if (!std::exchange(isRead, true)) shown = GetPicture();
    return shown;
}

// The shadow is that of the frame, since the shape of the picture is unknown.
bool CV3OleObject::Draw(CV3Painter& painter) const {
    const Frame& frame = GetCorners();
    // The first corner is repeated to close the outline.
    const POINT around[] = {frame[0], frame[1], frame[2], frame[3], frame[0]};
    const std::span<const POINT> line(around);
    CV3Fill solid;
    solid.kind = CV3Fill::solid;
    if (painter.isMask) {
        painter.DrawShape({&line, 1}, solid, {});
        return true;
    }
    // The low four bits hold the type. A coloured shadow is that of a filled frame without the
    // object's pen; others use the object's own fill and pen.
    const bool isColored = (GetShadow().type & 0xF) == CV3Shadow::colored;
    painter.DrawShadow(GetShadow(), GetShapeBounds(), [&](POINT offset) {
        painter.DrawShape({&line, 1}, isColored ? solid : GetFill(), isColored ? CV3Pen() : GetPen(), offset);
    });
    const HENHMETAFILE picture = getShown();
    if (picture) painter.DrawPlayed(frame, [&](HDC dc, const RECT& pixels) { PlayEnhMetaFile(dc, picture, pixels); });
    return true;
}
