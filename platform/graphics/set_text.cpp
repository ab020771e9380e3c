/*
 * Places a line of text on the device. The constructor turns the alignment into an offset from the
 * given point to the start of the baseline; the bars for background and rules are then calculated
 * from that start with along(), so they turn with the font.
 */
#include "platform/graphics/set_text.h"

#include <cmath>

SetText::SetText(const Context& context, TextLine text, POINT at)
    : line(std::move(text))
    , font((context.state.font ? *context.state.font.object : *interfaceFont()).description()) {
    const SizedFont& face = *line.font;
    const UINT align = context.state.textAlign;
    double right = 0, down = 0;
    // TA_CENTER contains the bit of TA_RIGHT, and TA_BASELINE that of TA_BOTTOM, so the larger
    // values must be compared in full and first.
    if ((align & TA_CENTER) == TA_CENTER)
        right = -line.width / 2;
    else if (align & TA_RIGHT)
        right = -line.width;
    if ((align & TA_BASELINE) == TA_BASELINE)
        down = 0;
    else if (align & TA_BOTTOM)
        down = face.ascent() - face.height();
    else
        down = face.ascent();
    const FixedPoint device = context.state.mapping.toDevice(at);
    start = {device.x / 64.0, device.y / 64.0};
    // along() measures from `start`, which therefore holds the reference point before it becomes
    // the start of the baseline.
    start = along(right, down);
    // Letters are sharpest if the baseline is at a whole pixel.
    if (!face.turned()) start.y = std::floor(start.y + 0.5);
    if (face.onWholePixels()) start.x = std::floor(start.x + 0.5);
}

RealPoint SetText::along(double right, double down) const {
    const SizedFont& face = *line.font;
    // Device y grows downwards, so a positive angle turns the line upwards: at 90 degrees, 10 to
    // the right becomes 10 up.
    return {start.x + right * face.cosine() + down * face.sine(), start.y - right * face.sine() + down * face.cosine()};
}

// A bar from the start of the line to its end.
TextBar SetText::bar(double top, double bottom, COLORREF color) const {
    return {top, bottom, color, {along(0, top), along(line.width, top), along(line.width, bottom), along(0, bottom)}};
}

std::optional<TextBar> SetText::background(const DrawState& state) const {
    const SizedFont& face = *line.font;
    if (state.backgroundMode != OPAQUE || line.width <= 0) return std::nullopt;
    return bar(-face.ascent(), face.height() - face.ascent(), state.backgroundColor);
}

std::vector<TextBar> SetText::rules(const DrawState& state) const {
    const double unit = line.font->unit();
    const FaceMetrics& face = line.font->metrics();
    std::vector<TextBar> bars;
    const auto rule = [&](double top, double size) {
        const double from = std::round(top * unit);
        // Rounded separately from the position, and at least one pixel thick, so that rules don't
        // vanish in small fonts.
        bars.push_back(bar(from, from + std::max(std::round(size * unit), 1.0), state.textColor));
    };
    if (font.lfUnderline) rule(std::max(face.underlineTop, 0.0), face.underlineSize);
    // The metric counts upwards from the baseline, but bars count downwards.
    if (font.lfStrikeOut) rule(-face.strikeOutTop, face.strikeOutSize);
    return bars;
}
