/*
 * Collects the connected area around a point as horizontal runs. A byte map first records which
 * pixels of the clip qualify; the search then takes whole runs out of it and looks for free
 * neighbours in the rows above and below. Taken pixels are cleared, so each is found once and the
 * search ends.
 */
#include "platform/graphics/flood_fill.h"

#include "platform/graphics/pixel_rows.h"

namespace {

// One byte for each pixel of the clip's bounding box: 1 while the area may still grow there.
class FreePixels {
public:
    FreePixels(const Bitmap& bitmap, const Region& clip, uint32_t wanted, bool surface)
        : box(clip.box())
        , cells(size_t(box.width()) * size_t(box.height())) {
        // At 32 bits, the top byte takes no part in the comparison.
        uint32_t mask = bitmap.depth == 32 ? 0xFFFFFF : 0xFFFFFFFF;
        std::vector<uint32_t> values(size_t(box.width()));
        for (const RECT& rect : clip.rects())
            for (int y = rect.top; y < rect.bottom; ++y) {
                loadPixels(bitmap.row(y), bitmap.depth, rect.left, rect.width(), values.data());
                for (int i = 0; i < rect.width(); ++i)
                    at(rect.left + i, y) = ((values[size_t(i)] & mask) == (wanted & mask)) == surface;
            }
    }
    uint8_t& at(int x, int y) { return cells[size_t(y - box.top) * size_t(box.width()) + size_t(x - box.left)]; }
    bool free(int x, int y) { return box.contains({x, y}) && at(x, y); }

    // Returns the whole run of free pixels around this one and marks it as taken.
    Run take(int x, int y) {
        Run run{y, x, x};
        while (free(run.left - 1, y))
            --run.left;
        while (free(run.right, y))
            ++run.right;
        std::fill_n(&at(run.left, y), run.right - run.left, uint8_t(0));
        return run;
    }

private:
    RECT box;
    std::vector<uint8_t> cells;
};

} // namespace

Runs floodArea(const Bitmap& bitmap, const Region& clip, POINT start, COLORREF color, bool surface) {
    if (!clip.contains(start.x, start.y)) return {};
    FreePixels pixels(bitmap, clip, bitmap.pixelFor(color), surface);
    Runs runs;
    if (pixels.free(start.x, start.y)) runs.push_back(pixels.take(start.x, start.y));
    // The list is result and queue at once. The run is copied, since adding to the list may move
    // its elements.
    for (size_t i = 0; i < runs.size(); ++i) {
        Run run = runs[i];
        for (int y : {run.y - 1, run.y + 1})
            for (int x = run.left; x < run.right; ++x)
                if (pixels.free(x, y)) {
                    runs.push_back(pixels.take(x, y));
                    // The pixel at the right end is known not to be free, so the loop may step
                    // over it.
                    x = runs.back().right;
                }
    }
    normalize(runs);
    return runs;
}
