// Weighted sums of the 3 x 3 pixels around each. Pixels beyond the border are like those at it. Source and target may
// be the same; the weights stand in rows.
#pragma once

#include <span>

#include "imaging/effects/image_view.h"

// (sum >> shift), kept within the bytes.
void convolve(const ImageView& source, ImageView target, std::span<const int, 9> weights, int shift);

// Into a plane of numbers, neither rounded nor bounded; from bytes of one channel or from numbers.
void convolve(const ImageView& source, ImageView plane, std::span<const float, 9> weights);
