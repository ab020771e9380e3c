// Limits the memory that all simultaneous loads use for their pixels, since many threads may load large pictures at
// once.
#pragma once

#include <cstddef>

// The share of one load, including loads that are nested in it.
class LoadShare {
public:
    LoadShare();
    ~LoadShare();
    LoadShare(const LoadShare&) = delete;

    // To be called before allocating pixels on this thread. The first call of a load waits until enough memory is
    // released, but not for ever. Throws KxlError::outOfMemory if the pages or frames of one load exceed the size of
    // any single picture.
    static void take(size_t bytes);
};
