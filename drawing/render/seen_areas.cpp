/*
 * Collects the areas whose pixels depend on what lies below them and turns them into pictures.
 * add() scales the bounds of an outline to whole pixels and notes them in `areas`; put() cuts
 * these areas out of one rendering of the complete picture, which is drawn at the first need and
 * kept. Both take their scale from scaleFor(), so that the areas match the pixels of this
 * rendering.
 */
#include "drawing/render/seen_areas.h"

#include <algorithm>
#include <cmath>

#include "platform/base/numbers.h"
#include "platform/geometry/areas.h"

namespace {
constexpr double finest = 2048; // maximum resolution of the longer side
// A context of 4096 x 1024 pixels gets the scale 0.5; one of 1000 x 500 keeps 1, as nothing is
// enlarged.
double scaleFor(SIZE pixels) { return std::min(1.0, finest / std::max(pixels.cx, pixels.cy)); }
} // namespace

void SeenAreas::add(const Outline& outline, double around) {
    const auto& [least, most] = outline.controlBounds().grown(around);
    const double scale = scaleFor(pixels);
    const auto first = [&](double at) { return cut(std::floor(at * scale)); };
    const auto last = [&](double at) { return cut(std::floor(at * scale)) + 1; }; // thin lines need at least one pixel
    const RECT page = {0, 0, cut(pixels.cx * scale) + 1, cut(pixels.cy * scale) + 1};
    const RECT area = intersection({first(least.x), first(least.y), last(most.x), last(most.y)}, page);
    if (!area.empty()) addArea(areas, area);
}

void SeenAreas::put(ImportRecords& out, const ImportClips& clips, Moment moment) {
    if (areas.empty()) return;
    // These pictures contain the final result, so they may be above objects that are added later. Their total size is
    // limited, as many large ones would need too much memory.
    constexpr double mostPages = 2;
    const double scale = scaleFor(pixels), page = pixels.cx * scale * pixels.cy * scale;
    // The areas stay in the list here, so a later call with End still shows them. The limit is
    // checked before the loop, so a single call may go beyond it.
    if (moment == Between && shown > mostPages * page) return;
    if (!whole) {
        whole = std::make_unique<Canvas>(std::max(int(pixels.cx * scale), 1), std::max(int(pixels.cy * scale), 1));
        if (!*whole) return;
        const SIZE size = {whole->width, whole->height};
        FillSolidRect(whole->dc(), {0, 0, size.cx, size.cy}, 0xFFFFFF);
        drawWhole(whole->dc(), size);
    }
    for (const RECT& area : std::exchange(areas, {})) {
        const RECT part = intersection(area, {0, 0, whole->width, whole->height});
        const Pixels seen = part.empty() ? nullptr : createPixels({part.width(), part.height(), 32, true});
        if (!seen) continue;
        shown += double(part.width()) * part.height();
        for (int y = 0; y < seen->height; ++y)
            std::copy_n(whole->row(part.top + y) + part.left, seen->width, reinterpret_cast<uint32_t*>(seen->row(y)));
        // Goes back to pixels of the recording context before placing: with a scale of 0.5, column
        // 100 becomes 200.
        const auto corner = [&](int x, int y) { return clips.place({x / scale, y / scale}); };
        out.putPicture(*seen, false,
                       {{corner(part.left, part.top), corner(part.right, part.top), corner(part.right, part.bottom),
                         corner(part.left, part.bottom)}});
    }
}
