/*
 * Turns the font metrics of a text style into sizes in document units. Metrics are measured once
 * at a fixed height, and each value is scaled by the style's size in points when needed.
 * CV3CharMeasures keeps the measure of the style used last.
 */
#include "v3_engine/texts/char_measure.h"

namespace {
// Font sizes are those of the em, but the cell was measured, which is larger by 87 / 77.
int32_t inUnits(int measured) { return int32_t(int64_t(measured / CV3FontMetrics::measuringHeight) * 87 / 77); }

int32_t inUnitsY(int32_t value, const CV3TextStyle& style, const CV3Mapper& mapper) {
    return inUnits(mapper.FromUnitsY(value * double(style.size), &CV3Unit::Of(CV3Unit::points)));
}
} // namespace

CV3CharMeasure::CV3CharMeasure(const CV3TextStyle& style, const CV3Mapper& mapper)
    : CV3CharMeasure(style, mapper, CV3FontMetrics::Of(style)) {}

// Height and descent are read from found before it is moved, so metrics must stay declared behind
// them.
CV3CharMeasure::CV3CharMeasure(const CV3TextStyle& style, const CV3Mapper& mapper,
                               std::shared_ptr<const CV3FontMetrics> found)
    : height(inUnitsY(found->height, style, mapper))
    , descent(-inUnitsY(found->descent, style, mapper))
    , mapper(mapper)
    , size(double(style.size))
    , metrics(std::move(found)) {}

int32_t CV3CharMeasure::scaled(int32_t value) const {
    return inUnits(mapper.FromUnitsX(value * size, &CV3Unit::Of(CV3Unit::points)));
}

const CV3FontMetrics::Width& CV3CharMeasure::widthOf(uint8_t code) const {
    using enum CV3TextChar::Code;
    if (code == paragraphEnd) return metrics->widths[paragraphMark];
    // Control characters and hard spaces are as wide as a space.
    return metrics->widths[code < space || code == hardSpace ? uint8_t(space) : code];
}

int32_t CV3CharMeasure::GetAdvance(uint8_t code) const {
    constexpr int tabSpaces = 6;
    if (code == CV3TextChar::lineFeed) return 0;
    // The tab gets the width of a space from widthOf, hence six spaces.
    return scaled(widthOf(code).Total() * (code == CV3TextChar::tab ? tabSpaces : 1));
}

CV3CharSize CV3CharMeasure::operator()(uint8_t code) const {
    const CV3FontMetrics::Width& width = widthOf(code);
    return {GetAdvance(code), height, scaled(width.before), scaled(width.after), descent};
}

const CV3CharMeasure& CV3CharMeasures::For(const CV3TextChar& character) {
    // The returned reference holds until a character with another style is asked for.
    if (!measure || handle != character.style.GetHandle()) {
        const CV3TextStyle* style = character.GetStyle();
        measure.emplace(style ? *style : plainTextStyle(), mapper);
        handle = character.style.GetHandle();
    }
    return *measure;
}

const CV3TextStyle& plainTextStyle() {
    static const CV3TextStyle plain;
    return plain;
}
