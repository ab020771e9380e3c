// Reads rows of pixels as 32-bit values, converts them to the colours of another bitmap, and writes them.
#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "platform/graphics/bitmap.h"

void loadPixels(const uint8_t* row, int depth, int x, int count, uint32_t* out);
void loadPixels(const uint8_t* row, int depth, std::span<const int> columns, uint32_t* out);
// Reads pixels of 24 or 32 bits and sets the bits of `alpha` in each.
void loadColors(const uint8_t* row, int depth, int x, int count, uint32_t alpha, uint32_t* out);
void storePixels(uint8_t* row, int depth, int x, int count, const uint32_t* values);

class ColorTranslation {
public:
    // `ones`: for plain monochrome targets, the colour that becomes 1; all others become 0.
    ColorTranslation(const Bitmap& from, const Bitmap& to, std::optional<COLORREF> ones);
    bool changesNothing() const { return identical; }
    void apply(uint32_t* values, int count);
    // The only difference between true-colour bitmaps: alpha bits to be set.
    uint32_t addedAlpha() const { return to.depth == 32 && (from.depth == 24 || to.opaque) ? 0xFF000000 : 0; }

private:
    uint32_t translate(uint32_t value) const;
    void applySlowly(uint32_t* values, int count);

    const Bitmap &from, &to;
    std::optional<COLORREF> ones;
    bool identical = false;
    std::vector<uint32_t> table; // for sources with a colour table, the converted colours
    struct Known {
        uint32_t value = 0, translated = 0;
        bool used = false;
    };
    std::vector<Known> known; // nearest colours that were found already
};
