// Lets filters use the same image as source and target.
#pragma once

#include "imaging/effects/image_view.h"

// Refers to the source itself, or to a copy if source and target use the same memory.
class Snapshot {
public:
    Snapshot(const ImageView& source, const ImageView& target);
    Snapshot(const Snapshot&) = delete;
    const ImageView& view() const { return seen; }

private:
    Pixels memory;
    ImageView seen;
};

// For 32 bits, also copies the fourth byte.
void copyWhole(const ImageView& source, ImageView target);
