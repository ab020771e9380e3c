// One picture over another through their alphas, by the usual operators. Colours aren't multiplied by their alpha.
#pragma once

#include <functional>

#include "imaging/effects/image_view.h"

enum class Operator { over, in, out, atop, exclusive, plus };

// Views have the size of the source; alphas and the selection may be missing.
struct Layers {
    ImageView source, target;
    const ImageView* sourceAlpha = nullptr; // 255 = opaque, as when it is missing
    ImageView* targetAlpha = nullptr;       // becomes the alpha of the result
    // Puts one byte for each pixel of the row: 0 leaves the target as it is.
    std::function<void(int y, uint8_t* out)> selection;
};
void composite(const Layers& layers, Operator operation);

// first * firstPart / 255 + second * secondPart / 255, saturated.
void blend(const ImageView& first, const ImageView& second, ImageView target, int firstPart, int secondPart);
