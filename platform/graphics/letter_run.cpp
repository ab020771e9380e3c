/*
 * Turns placed letters into glyph images at whole pixels, choosing for each a bitmap rendered for
 * the nearest quarter pixel.
 */
#include "platform/graphics/letter_run.h"

#include <cmath>

namespace {
struct Step {
    int pixel, phase;
};

Step stepAt(double position) {
    // Shift and mask also suit negative positions: 2.9 gives pixel 3, phase 0, and -0.25 gives
    // pixel -1, phase 3.
    const auto quarters = int64_t(std::floor(position * SizedFont::phases + 0.5));
    const int64_t pixel = quarters >> 2;
    static_assert(SizedFont::phases == 4);
    return {int(pixel), int(quarters & 3)};
}
} // namespace

// Call it once, since images are appended. They point into the font's bitmaps, and blank letters
// get none, so count() may be less than the number of places.
void LetterRun::makeImages() {
    const auto held = line.font->hold();
    images.reserve(line.places.size());
    for (size_t i = 0; i < line.places.size(); ++i) {
        SizedFont::Letter& letter = *line.places[i].letter;
        if (letter.blank) continue;
        const RealPoint at = origin(i);
        const Step x = stepAt(at.x), y = stepAt(at.y);
        const GlyphBitmap& bitmap = line.font->bitmap(letter, x.phase, y.phase);
        if (bitmap.coverage.empty()) continue;
        images.push_back({x.pixel + bitmap.left, y.pixel + bitmap.top, bitmap.width, bitmap.height,
                          size_t(bitmap.width), bitmap.coverage.data()});
    }
}
