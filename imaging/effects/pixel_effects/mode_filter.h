// Finds the most frequent value around each pixel, in a time that doesn't depend on the size of the neighbourhood.
#pragma once

#include <functional>

#include "imaging/effects/image_view.h"

struct FrequentValue {
    uint8_t value;
    int x, y; // the position of its last occurrence in reading order
};

// For one channel. The window extends `radius` pixels in each direction and is limited to the plane. If several values
// are equally frequent, the one whose last occurrence comes first is chosen. Without withPlaces it is faster, and x and
// y aren't set.
using StoreFrequent = std::function<void(int x, int y, const FrequentValue& found)>;
void mostFrequent(const ImageView& plane, int radius, bool withPlaces, const StoreFrequent& store);
