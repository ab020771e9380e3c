// A source that may be the target as well.
#pragma once

#include "imaging/effects/image_view.h"

// The source itself, or a copy of it when its memory is also the target's.
class Snapshot {
public:
    Snapshot(const ImageView& source, const ImageView& target);
    Snapshot(const Snapshot&) = delete;
    const ImageView& view() const { return seen; }

private:
    Pixels memory;
    ImageView seen;
};

// With the fourth byte of 32 bits.
void copyWhole(const ImageView& source, ImageView target);
