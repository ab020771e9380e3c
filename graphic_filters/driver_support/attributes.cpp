/*
 * Turns attribute operations into the current values of lines, edges, areas, texts and markers.
 * The type held by the payload selects the method that handles an operation, and numbers, reals
 * and colours are then looked up in tables that pair an element with its field. A result of true
 * means that the operation was recognized, even if its value was dropped. The order of operations
 * matters for colours, because the colour mode set before them decides whether they are taken.
 */
#include "graphic_filters/driver_support/attributes.h"

#include <algorithm>

namespace {
constexpr IndexRange any{INT32_MIN, INT32_MAX};

// The field is given by a function that returns a reference, so one table can reach members at
// different depths of Attributes. An element that needs no more than a range check and one
// assignment is added as a row here.
struct NumberRule {
    Element element;
    int& (*field)(Attributes&);
    IndexRange range;
    std::optional<int> otherwise; // replaces values out of range; nothing: these are ignored
};
// For example, an EdgeType of 20 is outside -3 to 13 and becomes 1, while a LineJoin of 5 is
// outside 0 to 2 and leaves the current join unchanged.
const NumberRule numberRules[] = {
    {Element::ColorSelectionMode, [](Attributes& a) -> int& { return a.colorMode; }, any, {}},
    {Element::LineType, [](Attributes& a) -> int& { return a.line.type; }, any, {}},
    {Element::LineJoin, [](Attributes& a) -> int& { return a.line.join; }, {0, 2}, {}},
    {Element::EdgeType, [](Attributes& a) -> int& { return a.edge.type; }, {-3, 13}, 1},
    {Element::EdgeVisibility, [](Attributes& a) -> int& { return a.edge.isVisible; }, {0, 1}, 1},
    {Element::EdgeJoin, [](Attributes& a) -> int& { return a.edge.join; }, {0, 2}, {}},
    {Element::MarkerType, [](Attributes& a) -> int& { return a.marker.type; }, {-41, 5}, 3},
    {Element::InteriorStyle, [](Attributes& a) -> int& { return a.fill.interior; }, {0, 7}, {}},
    {Element::FillMode, [](Attributes& a) -> int& { return a.fill.mode; }, any, {}},
    {Element::TextFontIndex, [](Attributes& a) -> int& { return a.text.font; }, {1, 32}, 1},
    {Element::TextPrecision, [](Attributes& a) -> int& { return a.text.precision; }, {0, 2}, {}},
    {Element::TextPath, [](Attributes& a) -> int& { return a.text.path; }, {0, 3}, {}},
    {Element::TextScript, [](Attributes& a) -> int& { return a.text.style.script; }, {0, 2}, {}},
    {Element::CharacterSetIndex, [](Attributes& a) -> int& { return a.text.characterSet; }, any, {}},
    {Element::GradientAngle, [](Attributes& a) -> int& { return a.fill.gradient.angle; }, any, {}},
    {Element::GradientPad, [](Attributes& a) -> int& { return a.fill.gradient.pad; }, any, {}},
};

struct RealRule {
    Element element;
    double& (*field)(Attributes&);
    bool (*fits)(double);
    std::optional<double> otherwise;
};
// Comparisons with NaN are false, so this test and the next one reject it as well.
constexpr auto notNegative = [](double value) { return value >= 0; };
constexpr auto positive = [](double value) { return value > 0; };
// NaN is the one value that differs from itself; negative numbers and infinities pass.
constexpr auto anyReal = [](double value) { return value == value; };
const RealRule realRules[] = {
    {Element::LineWidth, [](Attributes& a) -> double& { return a.line.width; }, notNegative, {}},
    {Element::EdgeWidth, [](Attributes& a) -> double& { return a.edge.width; }, notNegative, {}},
    {Element::MiterLimit, [](Attributes& a) -> double& { return a.line.miterLimit; }, positive, {}},
    {Element::MarkerSize, [](Attributes& a) -> double& { return a.marker.size; }, notNegative, {}},
    {Element::CharacterExpansion, [](Attributes& a) -> double& { return a.text.expansion; }, positive, {}},
    {Element::CharacterSpacing, [](Attributes& a) -> double& { return a.text.spacing; }, anyReal, {}},
    {Element::CharacterHeight, [](Attributes& a) -> double& { return a.text.height; }, notNegative, 1.0},
};

struct ColorRule {
    Element element;
    ColorValue& (*field)(Attributes&);
};
const ColorRule colorRules[] = {
    {Element::LineColor, [](Attributes& a) -> ColorValue& { return a.line.color; }},
    {Element::EdgeColor, [](Attributes& a) -> ColorValue& { return a.edge.color; }},
    {Element::FillColor, [](Attributes& a) -> ColorValue& { return a.fill.color; }},
    {Element::MarkerColor, [](Attributes& a) -> ColorValue& { return a.marker.color; }},
    {Element::TextColor, [](Attributes& a) -> ColorValue& { return a.text.color; }},
};

// Returns a pointer into the table, or null if the element has no rule there. The tables live as
// long as the program, so the pointer stays valid.
template <typename Rules>
auto ruleFor(const Rules& rules, Element element) {
    const auto found = std::ranges::find_if(rules, [&](const auto& rule) { return rule.element == element; });
    return found == std::end(rules) ? nullptr : &*found;
}

bool isZero(const RealPoint& vector) { return vector.x == 0 && vector.y == 0; }
} // namespace

// Hatches, patterns and caps are handled before the table: the first two have ranges that are
// members and may differ between drivers, and a cap sets two fields at once.
bool Attributes::applyNumber(Element element, int value) {
    if (element == Element::HatchIndex) {
        // Zero lies inside the default range of -37 to 6 and therefore needs its own test. With
        // that range, 0 and 7 both become 1, while -5 is kept.
        fill.hatch = value != 0 && hatches.has(value) ? value : 1;
        return true;
    }
    if (element == Element::PatternIndex) {
        fill.pattern = patterns.has(value) ? value : 1;
        return true;
    }
    if (element == Element::LineCap) {
        // One number sets both ends and puts their length and width back to 1, the defaults of
        // EndStyle. A number outside 0 to 4 changes neither end.
        if (value >= 0 && value <= 4) line.startCap = line.endCap = {value};
        return true;
    }
    const NumberRule* rule = ruleFor(numberRules, element);
    if (!rule) return false;
    if (rule->range.has(value))
        rule->field(*this) = value;
    else if (rule->otherwise)
        rule->field(*this) = *rule->otherwise;
    return true;
}

bool Attributes::applyReal(Element element, double value) {
    const RealRule* rule = ruleFor(realRules, element);
    if (!rule) return false;
    // A CharacterHeight of -2 becomes 1.0, but a LineWidth of -2 has no replacement and leaves the
    // old width.
    if (rule->fits(value))
        rule->field(*this) = value;
    else if (rule->otherwise)
        rule->field(*this) = *rule->otherwise;
    return true;
}

bool Attributes::applyColor(Element element, const ColorValue& color) {
    const ColorRule* rule = ruleFor(colorRules, element);
    if (!rule) return false;
    // The number table accepts any colour mode, so the check is made here. Under a mode other than
    // 0, 1 or 3 the colour is dropped and the old one stays.
    const bool isKnownMode = colorMode == 0 || colorMode == 1 || colorMode == 3;
    if (isKnownMode) rule->field(*this) = color;
    return true;
}

bool Attributes::applySetting(Element element, const Setting& setting) {
    if (element == Element::TextDecoration) {
        text.style.decoration = setting;
    } else if (element == Element::TextShadow) {
        text.style.shadow = setting;
        // The value is reduced to 0 or 1, so 5 is stored as 1; the other members are kept as they
        // came.
        text.style.shadow.value = setting.value != 0;
    } else if (element == Element::TextOutline) {
        text.style.outline = setting;
        // An unknown outline value only resets the value itself; the rest of the new setting stays
        // in force.
        if (setting.value < 0 || setting.value > 2) text.style.outline.value = 0;
    } else if (element == Element::GradientKind) {
        fill.gradient.kind = setting.value;
        fill.gradient.parameter = setting.x;
    } else {
        return false;
    }
    return true;
}

bool Attributes::applyEnds(Element element, const LineEnd& end) {
    // Every element except LineEndCap is treated as an arrowhead here.
    const bool isCap = element == Element::LineEndCap;
    // Caps have the styles 0 to 4 and arrowheads 0 to 14. A style outside leaves both ends as they
    // were.
    if (end.style < 0 || end.style > (isCap ? 4 : 14)) return true;
    const EndStyle style{end.style, end.length, end.width};
    // The lowest bit of `ends` selects the start and the next one the end: 3 sets both, 2 only the
    // end, and 0 changes nothing.
    if (end.ends & 1) (isCap ? line.startCap : line.startArrow) = style;
    if (end.ends & 2) (isCap ? line.endCap : line.endArrow) = style;
    return true;
}

bool Attributes::applyGradient(const Operation& operation) {
    GradientDefinition& gradient = fill.gradient;
    // Stops are recognized by their type alone, without a look at the element.
    if (const auto* stops = std::get_if<Stops>(&operation.payload)) {
        // There must be one more colour than positions, as in the default with one position and
        // two colours. Otherwise the previous stops remain.
        if (stops->colors.size() == stops->positions.size() + 1) gradient.stops = *stops;
        return true;
    }
    const auto* center = std::get_if<Numbers>(&operation.payload);
    // The size is checked before the three numbers are read; a shorter list counts as not
    // recognized.
    if (operation.element != Element::GradientCenter || !center || center->size() < 3) return false;
    gradient.centerX = (*center)[0];
    gradient.centerY = (*center)[1];
    gradient.centerSwitch = (*center)[2];
    return true;
}

bool Attributes::apply(const Operation& operation) {
    const Element element = operation.element;
    const Payload& payload = operation.payload;
    // The payload holds one type at a time, so at most one of these tests succeeds. Whatever none
    // of them takes, such as stops and lists of numbers, reaches applyGradient at the end.
    if (const int* number = std::get_if<int>(&payload)) return applyNumber(element, *number);
    if (const double* real = std::get_if<double>(&payload)) return applyReal(element, *real);
    if (const auto* color = std::get_if<ColorValue>(&payload)) return applyColor(element, *color);
    if (const auto* setting = std::get_if<Setting>(&payload)) return applySetting(element, *setting);
    if (const auto* end = std::get_if<LineEnd>(&payload)) return applyEnds(element, *end);
    if (const auto* alignment = std::get_if<Alignment>(&payload)) {
        // Both directions must fit, so that an alignment is replaced as a whole or not at all.
        const bool fits = IndexRange{0, 4}.has(alignment->horizontal) && IndexRange{0, 6}.has(alignment->vertical);
        if (fits) text.alignment = *alignment;
        return true;
    }
    if (const auto* points = std::get_if<Points>(&payload)) {
        if (element == Element::CharacterOrientation && points->size() == 2) {
            // A zero vector has no direction. If either is zero, both old vectors are kept, so
            // that `up` and `along` come from the same operation.
            if (isZero((*points)[0]) || isZero((*points)[1])) return true;
            text.up = (*points)[0];
            text.along = (*points)[1];
            return true;
        }
        if (element == Element::FillReferencePoint && !points->empty()) return fill.reference = points->front(), true;
        if (element == Element::TextReserve && !points->empty()) return text.style.reserve = points->front(), true;
        // Unlike the two cases above, an empty list is accepted here and clears the earlier
        // points.
        if (element == Element::InterpolatedInterior) return fill.interpolation = *points, true;
        return false;
    }
    return applyGradient(operation);
}
