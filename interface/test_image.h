// For tests: images whose pixels contain their own coordinates.
#pragma once

#include "imaging/core/owned_image.h"

// Red is the column, green the row from the top, blue the given value.
inline OwnedImage placeImage(int width, int height, int blue = 0) {
    OwnedImage image(KBLCreateImageFast(width, height, 24, 0));
    for (int y = 0; y < height; ++y) {
        uint8_t* pixel = KBLGetBits(image.get()) + size_t(height - 1 - y) * size_t(KBLGetScanBytes(image.get()));
        for (int x = 0; x < width; ++x, pixel += 3)
            pixel[0] = uint8_t(blue), pixel[1] = uint8_t(y), pixel[2] = uint8_t(x);
    }
    return image;
}

inline COLORREF colorAt(HIMAGE image, int x, int y) {
    const uint8_t* pixel =
        KBLGetBits(image) + size_t(KBLHeight(image) - 1 - y) * size_t(KBLGetScanBytes(image)) + size_t(x) * 3;
    return RGB(pixel[2], pixel[1], pixel[0]);
}
