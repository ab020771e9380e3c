// Draws nothing, but records the area that was drawn on. Measures metafiles that don't contain their size.
#pragma once

#include <cmath>

#include "platform/graphics/letter_run.h"
#include "platform/graphics/pen_line.h"
#include "platform/graphics/silent_sink.h"

// Each drawing call widens the bounds by the box it covers. The clip isn't consulted, so the
// bounds can be larger than the visible drawing. CloseEnhMetaFile reads frame and bounds at the
// end.
class MeasuringSink : public SilentSink {
public:
    explicit MeasuringSink(DeviceInfo info, const RECT* frame = nullptr)
        : SilentSink(info) {
        if (frame) this->frame = *frame;
    }
    std::optional<RECT> frame;
    // Right and bottom are exclusive: a single point at 10 covers 10 to 11.
    RECT bounds;

    bool draw(const DrawState& state, const Figure& figure, Paint) override {
        // Half the pen's width lies on either side of the line. With width 4, a point at x = 10
        // covers 8 to 13.
        const int around = state.pen->kind() == PS_NULL ? 0 : int(std::ceil(penWidth(state) / 2));
        for (const Contour& contour : figure.contours)
            for (const FixedPoint& point : contour.points) {
                const int x = pixelOf(point.x), y = pixelOf(point.y);
                add({x - around, y - around, x + around + 1, y + around + 1});
            }
        return true;
    }
    bool draw(const DrawState&, const RoundBox& box, Paint) override { return add(box.box); }
    bool fill(const DrawState&, std::span<const RECT> rects, const Brush&, BinaryTable) override {
        // Visits all rectangles, because add returns true each time.
        return std::ranges::all_of(rects, [this](const RECT& rect) { return add(rect); });
    }
    bool copy(const DrawState&, const BlockCopy& copy) override { return add(copy.to); }
    bool blend(const DrawState&, const BlockCopy& copy) override { return add(copy.to); }
    bool text(const DrawState&, const TextRun& run) override {
        const auto& letters = static_cast<const LetterRun&>(run);
        const SizedFont& font = *letters.line.font;
        // Takes the four corners of the line's box, turned by the font's angle around the start on
        // the baseline. Unturned, with ascent 10, height 13 and start y = 50, the corners lie at y
        // = 40 and 53.
        for (double along : {0.0, letters.line.width})
            for (double down : {double(-font.ascent()), double(font.height() - font.ascent())}) {
                const int x = int(letters.start.x + along * font.cosine() + down * font.sine()),
                          y = int(letters.start.y - along * font.sine() + down * font.cosine());
                add({x, y, x + 1, y + 1});
            }
        return true;
    }

private:
    bool add(const RECT& rect) {
        // The first box replaces the empty one; joining them would stretch the bounds to wherever
        // the empty one lies.
        bounds = bounds.empty() ? rect
                                : RECT{std::min(bounds.left, rect.left), std::min(bounds.top, rect.top),
                                       std::max(bounds.right, rect.right), std::max(bounds.bottom, rect.bottom)};
        return true;
    }
};
