// Images behind handles as views. Missing or unfit ones throw, which the exported functions turn into 0.
#pragma once

#include "imaging/core/image_store.h"
#include "imaging/effects/image_view.h"

// Which row of a view comes first.
enum class Rows { fromTop, asStored }; // stored: from the bottom

// Pixels of 1 bit are unpacked to 0 and 255.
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

// Open targets before their sources: an image that shares its pixels gets its own now.
class TargetImage {
public:
    explicit TargetImage(HIMAGE image, Rows rows = Rows::asStored);
    ImageView view() const { return seen; }
    int depth() const { return lock->pixels->bitsPerPixel; }
    void store(); // packs pixels of 1 bit; call it when all is done

private:
    WriteLock lock;
    Pixels unpacked;
    ImageView seen;
};

// The part of a picture within an inclusive rectangle, for views from the top; corners may be swapped. Throws when it
// reaches outside.
ImageView partOf(const ImageView& view, RECT rect);
