/*
 * Shows an image in a frame of four corners and keeps it as an entry of the document's pictures.
 * Reshape(), MapRect() and Mirror() first find out whether the change turns the picture over. If
 * so, they compute the new corners and leave the rest to turnOver(), which reorders the corners
 * and flips a copy of the image. setPicture() stores both results as one change for undo.
 */
#include "v3_engine/objects/bitmap.h"

#include <algorithm>

#include "imaging/core/image_sources.h"
#include "imaging/effects/picture_tools.h"
#include "imaging/effects/transparency.h"
#include "v3_engine/base/archive.h"
#include "v3_engine/conversion/conversion.h"
#include "v3_engine/document/document_data.h"
#include "v3_engine/painting/painter.h"

namespace {
const PersistentClass<CV3Bitmap> bitmaps("bitmap");

// The result is made of bits: 1 for left and right exchanged, 2 for top and bottom, 3 for both.
// Going from left 10, right 50 to left 80, right 20 gives 1. A side without extent has no
// direction, so it never counts as turned.
Flip flipBetween(const RECT& from, const RECT& to) {
    const auto turns = [](LONG from, LONG fromEnd, LONG to, LONG toEnd) {
        return from != fromEnd && to != toEnd && (from < fromEnd) != (to < toEnd);
    };
    return Flip(turns(from.left, from.right, to.left, to.right) + 2 * turns(from.top, from.bottom, to.top, to.bottom));
}
} // namespace

void CV3Bitmap::Exchange(CV3Archive& archive, uint32_t version) {
    CV3PictureShape::Exchange(archive, version);
    picture.Exchange(archive, GetDocument() ? GetDocument()->GetPictures() : nullptr);
    // Version 0 has no such value in the file, so keptValue stays as it is when one is loaded.
    if (version >= 1) archive.Value(keptValue);
}

void CV3Bitmap::SetDocument(CV3DocData* to) {
    CV3PictureShape::SetDocument(to);
    // The use refers to the pictures of the former document, so the picture has to move along.
    // When the object is only taken out of a document, it keeps its use.
    if (to) picture = movePicture(std::move(picture), to->GetPictures());
}

HIMAGE CV3Bitmap::GetImage() const {
    const CV3Picture* entry = picture.GetEntry();
    return entry ? entry->value.GetImage() : HIMAGE(0);
}

bool CV3Bitmap::SetImage(OwnedImage image) {
    if (!GetDocument()) return false;
    CV3PictureUse added = addPicture(GetDocument()->GetPictures(), std::move(image));
    // Checked before the old use is replaced, so a failure leaves the object as it was.
    if (!added.GetEntry()) return false;
    picture = std::move(added);
    return true;
}

HRESULT CV3Bitmap::SetImageFromBlocks(HGLOBAL block, HGLOBAL maskBlock,
                                      std::span<const KblTransparencyEntry> transparent) {
    OwnedImage image(KBLCreateImageFromGlobal(block));
    if (!image) return E_OUTOFMEMORY;
    if (maskBlock) {
        OwnedImage mask(KBLCreateImageFromGlobal(maskBlock));
        // The mask is tested for null before its size is read. Both sizes must match exactly: a
        // mask of 100 x 79 pixels is refused for an image of 100 x 80.
        const bool fits =
            mask && KBLWidth(mask.get()) == KBLWidth(image.get()) && KBLHeight(mask.get()) == KBLHeight(image.get());
        if (!fits || !KBLSetImageTransparentEx(image.get(), mask.get())) return E_OUTOFMEMORY;
        mask.release(); // the image owns it now
    }
    if (!transparent.empty()) KBLSetImageTransparent(image.get(), transparent.data(), int(transparent.size()));
    return SetImage(std::move(image)) ? S_OK : E_OUTOFMEMORY;
}

void CV3Bitmap::setPicture(const Geometry& geometry, const CV3PictureUse& with, const CV3Place* undo) {
    // Files the present values together with this method, so undoing calls it again with them.
    // This has to happen before the members change. SetGeometry() gets no undo place, since the
    // one entry covers both.
    FileUndo(undo, &CV3Bitmap::setPicture, GetGeometry(), picture);
    picture = with;
    SetGeometry(geometry, nullptr);
}

// Expects the corners already at their target. Exchanging them brings the frame back to its usual
// order, and the flipped image makes up for it.
void CV3Bitmap::turnOver(Geometry geometry, Flip flip, const CV3Place* undo) {
    Frame frame;
    std::copy_n(geometry.points.begin(), frame.size(), frame.begin());
    std::ranges::copy(flipped(frame, flip), geometry.points.begin());
    CV3PictureUse turned = picture;
    // A new image is made because the stored one may be shared with other objects, and undo needs
    // it unchanged. Without an image only the geometry changes.
    if (OwnedImage image(GetImage() ? KBLCreateImageFrom(GetImage(), 0) : HIMAGE(0)); image) {
        KBLFlipImage(image.get(), int(flip));
        turned = addPicture(GetDocument()->GetPictures(), std::move(image));
    }
    setPicture(geometry, turned, undo);
}

// Mirroring a rotated picture reverses its rotation.
void CV3Bitmap::turnOverMirrored(Geometry geometry, Flip flip, const CV3Place* undo) {
    // An angle of 30 becomes 330. Turning over both ways equals half a turn, which keeps the sense
    // of rotation. Zero is left out so that it doesn't become 360.
    if (flip != Flip::both && geometry.angle != 0) geometry.angle = 360 - geometry.angle;
    turnOver(std::move(geometry), flip, undo);
}

void CV3Bitmap::Reshape(const Frame& to, const CV3Place* undo) {
    const Flip flip = flipBetween(GetCorners(), to);
    if (flip == Flip::none) return SetCorners(to, undo);
    Geometry geometry = GetGeometry();
    std::ranges::copy(to, geometry.points.begin());
    turnOver(std::move(geometry), flip, undo);
}

void CV3Bitmap::MapRect(const RECT& from, const RECT& to, const CV3Place* undo) {
    const Flip flip = flipBetween(from, to);
    if (flip == Flip::none) return CV3PictureShape::MapRect(from, to, undo);
    Geometry geometry = GetGeometry();
    // Mapping from 0..100 to 100..0 sends a corner at 20 to 80, so the corners arrive mirrored, as
    // turnOver() expects them.
    for (POINT& corner : geometry.points)
        corner = mapPointBetweenRects(from, to, corner);
    turnOverMirrored(std::move(geometry), flip, undo);
}

void CV3Bitmap::Mirror(POINT a, POINT b, const CV3Place* undo) {
    const Flip flip = flipBetween(a, b);
    if (flip == Flip::none) return;
    Geometry geometry = GetGeometry();
    for (POINT& corner : geometry.points)
        corner = reflectAcrossLine(a, b, corner);
    turnOverMirrored(std::move(geometry), flip, undo);
}

void CV3Bitmap::Rotate(POINT center, float degrees, const CV3Place* undo) {
    // Names CV3BoxShape, so a version in CV3PictureShape, the direct base class, would be passed
    // over.
    CV3BoxShape::Rotate(center, degrees, undo);
}

bool CV3Bitmap::ConvertToTransport(V3Conversion& to) const {
    // The picture goes first: if it can't be sent, no styles are sent for a record that won't
    // follow.
    const int32_t image = to.SendPicture(picture);
    if (image < 0) return false;
    const StyleReference styles[] = {
        {to.SendTransparency(*this), transparencyRole}, {to.SendShadow(GetShadow()), shadowRole}, {image, bitmapRole}};
    return to.Put(makeShapeRecord(recordBitmap, to.Place(GetCorners()), BitmapBody(), styles));
}

bool CV3Bitmap::Draw(CV3Painter& painter) const {
    const CV3Picture* entry = picture.GetEntry();
    const Picture* const shown = entry ? entry->value.GetStored().get() : nullptr;
    // Drawn first, so that the shadow lies below the picture. It is the same picture at an offset.
    painter.DrawShadow(GetShadow(), GetShapeBounds(),
                       [&](POINT offset) { painter.DrawPicture(shown, GetCorners(), offset); });
    painter.DrawPicture(shown, GetCorners());
    return true;
}
