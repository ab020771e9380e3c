// Composites pictures with alpha, using the Porter-Duff operators. Colours aren't premultiplied.
#pragma once

#include <functional>

#include "imaging/effects/image_view.h"

enum class Operator { over, in, out, atop, exclusive, plus };

// All views have the same size as the source. The alphas and the selection are optional.
struct Layers {
    ImageView source, target;
    const ImageView* sourceAlpha = nullptr; // 255 = opaque; null: opaque
    ImageView* targetAlpha = nullptr;       // receives the alpha of the result
    // Stores one byte for each pixel of the row; where it is 0, the target doesn't change.
    std::function<void(int y, uint8_t* out)> selection;
};
void composite(const Layers& layers, Operator operation);

// first * firstPart / 255 + second * secondPart / 255, limited to 255.
void blend(const ImageView& first, const ImageView& second, ImageView target, int firstPart, int secondPart);
