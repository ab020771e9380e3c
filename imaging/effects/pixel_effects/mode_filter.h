// The most frequent value around each pixel, at a cost that doesn't grow with the surroundings.
#pragma once

#include <functional>

#include "imaging/effects/image_view.h"

struct FrequentValue {
    uint8_t value;
    int x, y; // where it occurs last, counted along the rows from the first to the last
};

// For one channel and a window of 2 * radius + 1 pixels each way, cut to the plane. Of values that are equally frequent
// it is the one whose last occurrence comes first. Whoever needs no places saves time.
using StoreFrequent = std::function<void(int x, int y, const FrequentValue& found)>;
void mostFrequent(const ImageView& plane, int radius, bool withPlaces, const StoreFrequent& store);
