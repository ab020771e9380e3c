// Locks images and provides their pixels as views. Throws for missing or unsuitable images, which exported functions
// convert to 0.
#pragma once

#include "imaging/core/image_store.h"
#include "imaging/effects/image_view.h"

// The row at which a view starts.
enum class Rows { fromTop, asStored }; // asStored: from the bottom

// Pixels of 1 bit are expanded to 0 and 255.
class SourceImage {
public:
    explicit SourceImage(HIMAGE image, Rows rows = Rows::asStored);
    const ImageView& view() const { return seen; }
    int depth() const { return lock.pixels().bitsPerPixel; }

private:
    ReadLock lock;
    Pixels unpacked;
    ImageView seen;
};

// Must be created before the SourceImage of an image that may share its pixels with this one, since these are copied
// here.
class TargetImage {
public:
    explicit TargetImage(HIMAGE image, Rows rows = Rows::asStored);
    ImageView view() const { return seen; }
    int depth() const { return lock->pixels->bitsPerPixel; }
    void store(); // to be called at the end: compresses expanded pixels to 1 bit again

private:
    WriteLock lock;
    Pixels unpacked;
    ImageView seen;
};

// The part of a view inside a rectangle whose right and bottom are included. For views from the top. Corners may be
// swapped. Throws if the rectangle exceeds the view.
ImageView partOf(const ImageView& view, RECT rect);
