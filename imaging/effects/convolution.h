// Convolution with 3 x 3 weights, given row by row. Pixels beyond the border have the colour of the nearest one. Source
// and target may be the same.
#pragma once

#include <span>

#include "imaging/effects/image_view.h"

// (sum >> shift), limited to 0 to 255.
void convolve(const ImageView& source, ImageView target, std::span<const int, 9> weights, int shift);

// Stores floats that are neither rounded nor limited. The source contains bytes of one channel, or floats.
void convolve(const ImageView& source, ImageView plane, std::span<const float, 9> weights);
