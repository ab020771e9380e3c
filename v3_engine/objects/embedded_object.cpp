#include "v3_engine/objects/embedded_object.h"

#include "drawing/render/metafile_import.h"
#include "v3_engine/base/archive.h"
#include "v3_engine/conversion/conversion.h"
#include "v3_engine/document/document_data.h"
#include "v3_engine/objects/presentation.h"

namespace {
const PersistentClass<CV3OleObject> embeddedObjects("embedded object");
}

void CV3OleObject::Exchange(CV3Archive& archive, uint32_t version) {
    CV3PictureShape::Exchange(archive, version);
    archive.Text(storageName);
    archive.Block(format.data(), format.size());
    archive.Unused();
}

void CV3OleObject::SetDocument(CV3DocData* to) {
    CV3DocData* from = GetDocument();
    CV3PictureShape::SetDocument(to);
    if (!from || !to || from == to || storageName.empty()) return;
    Holder<IStorage> old, copy;
    std::string name;
    if (FAILED(from->embedded.Open(storageName, old)) || FAILED(to->embedded.Create(copy, name))) return;
    old->CopyTo(copy.get());
    storageName = name;
}

void CV3OleObject::Mirror(POINT a, POINT b, const CV3Place* undo) {
    const Flip flip = flipBetween(a, b);
    if (flip == Flip::none) return;
    Frame frame = GetCorners();
    for (POINT& corner : frame)
        corner = reflectAcrossLine(a, b, corner);
    SetCorners(flipped(frame, flip), undo);
}

Owned<HENHMETAFILE> CV3OleObject::GetPicture() const {
    Holder<IStorage> storage;
    if (!GetDocument() || FAILED(GetDocument()->embedded.Open(storageName, storage))) return nullptr;
    constexpr int perHundredth = 10; // document units, about
    const CV3Bounds& frame = GetShapeBounds();
    return presentationOf(*storage, {frame.Width() / perHundredth, frame.Height() / perHundredth});
}

bool CV3OleObject::ConvertToTransport(V3Conversion& to) const {
    Owned<HENHMETAFILE> picture = GetPicture();
    if (!picture) return false;
    const MetafileReference body{.isEnhanced = 1, .handle = HENHMETAFILE(picture)};
    const bool isTaken = to.Put(makeShapeRecord(recordMetafile, to.Place(GetCorners()), body, {}));
    if (isTaken) picture.release(); // it is the receiver's now
    return isTaken;
}
