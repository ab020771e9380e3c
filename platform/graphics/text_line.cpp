#include "platform/graphics/text_line.h"

#include <cmath>

#include "platform/base/text.h"

DeviceScale scaleOf(const Context& context) {
    const auto usable = [](double scale) { return scale == 0 || !std::isfinite(scale) ? 1 : std::abs(scale); };
    return {usable(context.state.mapping.scaleX()), usable(context.state.mapping.scaleY())};
}

std::shared_ptr<SizedFont> fontOf(const Context& context) {
    const DeviceScale scale = scaleOf(context);
    return context.state.font ? context.state.font->at(scale) : interfaceFont()->at(scale);
}

TextLine setLine(const Context& context, std::string_view text, const int* advances, double stopAfter) {
    TextLine line;
    line.font = fontOf(context);
    line.places.reserve(text.size());
    const double scale = scaleOf(context).x;
    double extra = context.state.characterExtra * scale;
    if (line.font->onWholePixels()) extra = std::round(extra);
    const auto held = line.font->hold();
    line.letters = held.letters;
    for (size_t at = 0; at < text.size() && line.width <= stopAfter;) {
        SizedFont::Letter& letter = line.font->letter(nextCodePoint(text, at));
        line.places.push_back({&letter, at, line.width});
        line.width += advances ? *advances++ * scale : letter.advance + extra;
    }
    return line;
}
