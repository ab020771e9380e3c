/*
 * Turns the pen of a drawing state into measures in device pixels. penWidth applies the mapping,
 * and both the stroke style and the dashes build on its result. Dashes depend on whether that
 * width counts as thin, so a change of the mapping can switch a pen from one dash table to the
 * other.
 */
#include "platform/graphics/pen_line.h"

namespace {

// In pixels for thin pens, in pen widths for wide ones.
constexpr std::initializer_list<double> thinDashes[] = {{18, 6}, {3, 3}, {9, 6, 3, 6}, {9, 3, 3, 3, 3, 3}};
constexpr std::initializer_list<double> wideDashes[] = {{3, 1}, {1, 1}, {3, 1, 1, 1}, {3, 1, 1, 1, 1, 1}};

// The geometric mean of both scales: 2 and 8 give 4. Mirrored axes have negative scales, hence
// fabs.
double meanScale(const Mapping& mapping) { return std::sqrt(std::fabs(mapping.scaleX() * mapping.scaleY())); }

} // namespace

double penWidth(const DrawState& state) {
    if (state.mapping.isPlain()) return state.pen->width;
    return state.pen->width * meanScale(state.mapping);
}

StrokeStyle strokeStyle(const DrawState& state) {
    int style = state.pen->style;
    StrokeStyle stroke{penWidth(state)};
    // Round caps and joins have no flag bits, so they leave the defaults of StrokeStyle in place.
    if (style & PS_ENDCAP_SQUARE) stroke.cap = LineCap::Square;
    if (style & PS_ENDCAP_FLAT) stroke.cap = LineCap::Flat;
    if (style & PS_JOIN_BEVEL) stroke.join = LineJoin::Bevel;
    if (style & PS_JOIN_MITER) stroke.join = LineJoin::Miter;
    stroke.miterLimit = state.miterLimit;
    return stroke;
}

std::vector<double> penDashes(const DrawState& state) {
    const Pen& pen = *state.pen.object;
    std::vector<double> dashes;
    if (pen.kind() == PS_USERSTYLE) {
        double scale = pen.style & PS_GEOMETRIC ? meanScale(state.mapping) : 1;
        for (DWORD length : pen.dashes)
            dashes.push_back(length * scale);
        // With an odd number of lengths, dashes and gaps are exchanged in each repetition.
        if (dashes.size() % 2) dashes.insert(dashes.end(), dashes.begin(), dashes.end());
    } else if (pen.kind() >= PS_DASH && pen.kind() <= PS_DASHDOTDOT) {
        // A PS_DASH pen 4 pixels wide gets dashes of 12 and gaps of 4; a thin one gets 18 and 6.
        double width = penWidth(state);
        bool wide = !isThin(width);
        for (double length : (wide ? wideDashes : thinDashes)[pen.kind() - PS_DASH])
            dashes.push_back(wide ? length * width : length);
    }
    return dashes;
}

bool paintsGaps(const DrawState& state) { return state.backgroundMode == OPAQUE && !(state.pen->style & PS_GEOMETRIC); }
