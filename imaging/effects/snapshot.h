// A source that may be the target as well.
#pragma once

#include <vector>

#include "imaging/effects/image_view.h"

// The source itself, or a copy of it when its memory is also the target's.
class Snapshot {
public:
    Snapshot(const ImageView& source, const ImageView& target);
    Snapshot(const Snapshot&) = delete;
    const ImageView& view() const { return seen; }

private:
    std::vector<uint8_t> memory;
    ImageView seen;
};
