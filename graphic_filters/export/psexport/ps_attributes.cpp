// Colours, patterns and pens of a PsDriver.
#include <cmath>

#include <fmt/format.h>

#include "graphic_filters/export/psexport/ps_driver.h"

namespace {
// The lengths of dashes, in widths of the line. The gap behind each dash has half of its length.
const std::vector<int>& usualDashes(int lineType) {
    static const std::vector<int> none, long_{4}, dots{1}, mixed{4, 1}, mixedTwice{4, 1, 1}, longest{8}, twice{4, 4, 1};
    // An unknown type gets no lengths and so becomes a continuous line.
    switch (lineType) {
    case -3: return longest;
    case -2: return twice;
    case 2: return long_;
    case 3: return dots;
    case 4: return mixed;
    case 5: return mixedTwice;
    default: return none;
    }
}
} // namespace

void PsDriver::takeAuxiliary(const Operation& operation) {
    if (const auto* color = std::get_if<ColorValue>(&operation.payload)) auxiliary = *color;
}

void PsDriver::takeTransparency(const Operation& operation) {
    // Any number other than 1 makes hatches opaque; a payload of another type changes nothing.
    if (const int* value = std::get_if<int>(&operation.payload)) isTransparent = *value == 1;
}

// Patterns aren't supported: the first colour in them is used for the whole area.
void PsDriver::takePattern(const Operation& operation) {
    const auto* cells = std::get_if<Cells>(&operation.payload);
    constexpr int smallest = 8;
    // This comes before the check, so a table that is missing or too small still selects the
    // pattern, with the colour found before.
    attributes.fill.interior = Interior::Pattern;
    if (!cells || cells->columns < smallest || cells->rows < smallest) return;
    // The data may be shorter than eight bytes, and a longer span than that would be undefined. In
    // 0, 0, 5 the colour is index 5; in a mask any byte that isn't zero means index 1.
    const auto first = std::span(cells->data).first(std::min<size_t>(smallest, cells->data.size()));
    const auto found = std::ranges::find_if(first, [](uint8_t byte) { return byte != 0; });
    patternColor = found == first.end() ? 0 : cells->isMask ? 1 : *found;
}

void PsDriver::takeDashes(const Operation& operation) {
    // A later definition for the same type replaces the earlier one. setStroke() looks here first,
    // so the usual types can be redefined too.
    if (const auto* dashes = std::get_if<Dashes>(&operation.payload)) ownDashes[dashes->type] = dashes->lengths;
}

COLORREF PsDriver::rgb(const ColorValue& color) const { // the colours of the table are translated already
    return color.kind == ColorValue::Index ? indexed[color.parts[0]] : translated(rgbOf(color, {}), settings.colors);
}

// Grey and CMYK values keep their own inks if colours aren't translated; everything else goes
// through RGB. A grey of 51 becomes 51 / 255 = 0.2, thus "  0.200 g" for an area and "G" for a
// line.
std::string PsDriver::colorLine(const ColorValue& color, ColorUse use) const {
    const auto part = [&](size_t index) { return color.parts[index] / 255.0; };
    const bool isPlain = settings.colors == ColorTranslation::Normal;
    if (color.kind == ColorValue::Gray && isPlain)
        return fmt::format("  {:.3f} {}", part(0), use == ColorUse::Area ? 'g' : 'G');
    if (color.kind == ColorValue::Cmyk && isPlain) return inkLine({part(0), part(1), part(2), part(3)}, use);
    return inkLine(inksOf(rgb(color)), use);
}

ColorValue PsDriver::fillColor() const {
    if (attributes.fill.interior == Interior::Pattern) return {ColorValue::Index, {uint8_t(patternColor)}};
    return PageDriver::fillColor();
}

// Returns false if the area has no hatch, so that setFill() writes a plain colour instead.
bool PsDriver::hatch() {
    const FillAttributes& fill = attributes.fill;
    if (fill.interior != Interior::Hatch || !isHatch(fill.hatch)) return false;
    Hatch wanted{fill.hatch, rgb(fill.color), {}};
    // An opaque hatch needs a colour between its lines: the auxiliary one or, if none was set, the
    // first of the table.
    if (!isTransparent) wanted.ground = auxiliary ? rgb(*auxiliary) : indexed[0];
    auto found = std::ranges::find(hatches, wanted);
    // Hatches may only be appended. Their index is part of the name in the body, and definitions()
    // numbers them by the same positions when the document is closed.
    if (found == hatches.end()) found = hatches.insert(found, wanted);
    body.line(fmt::format("(HATCH_{})0 0 1.0 1.0 0 0 0 0 0 [1.0 0.0 0.0 1.0 0 0]p", found - hatches.begin()));
    return true;
}

void PsDriver::setFillRule(bool isWinding) {
    if (written.isWinding == isWinding) return;
    // The line end in the text leaves an empty line behind the operator, which the tests expect as
    // "1 XR||".
    body.line(isWinding ? "0 XR\r\n" : "1 XR\r\n");
    written.isWinding = isWinding;
}

void PsDriver::setFill() {
    setFillRule(attributes.fill.mode == 1);
    if (!hatch()) body.line(colorLine(fillColor(), ColorUse::Area));
}

void PsDriver::setStroke(const LineAttributes& line) {
    // Notes the value and tells whether it has to be written. An optional without a value equals
    // none, so the first use on a page is written.
    const auto change = [](auto& known, const auto& value) {
        const bool isNew = known != value;
        if (isNew) known = value;
        return isNew;
    };
    const double width = std::abs(lengthOnPage(line.width));
    std::vector<double> lengths;
    if (const auto own = ownDashes.find(line.type); own != ownDashes.end()) {
        for (const double length : own->second)
            lengths.push_back(lengthOnPage(length));
    } else {
        constexpr double quarters = 4, longest = 128;
        // The unit is four times the width, rounded and kept from 1 to 128, so even a line of
        // width 0 gets visible dashes. A width of 1 gives 4: type 2 gets a dash of 4 * 4 = 16 and
        // a gap of 2 * 4 = 8, and type 3 a dash of 4 with the same gap.
        const double unit = std::clamp(std::round(width * quarters), 1.0, longest);
        for (const int length : usualDashes(line.type))
            lengths.insert(lengths.end(), {length * unit, 2 * unit});
    }
    std::string dashes = " [";
    for (const double length : lengths)
        dashes += fmt::format("{:g} ", std::round(length * 1000) / 1000);
    // Without lengths this is exactly the initial text of `written.dashes`, so a page that starts
    // with a continuous line writes no dashes.
    if (change(written.dashes, dashes + "] 0 d")) body.line(written.dashes);
    if (change(written.width, width)) body.line(fmt::format("{:.4f} w", width));
    if (change(written.color, colorLine(line.color, ColorUse::Line))) body.line(*written.color);
    // PostScript knows the caps 0 to 2 and uses one for both ends. Other or unequal caps fall back
    // to the choice in the settings.
    const bool isCommon = line.startCap.style == line.endCap.style && line.startCap.style <= 2;
    constexpr int flatCap = 0, roundCap = 1;
    setCap(isCommon ? line.startCap.style : settings.caps == CapMode::Device ? roundCap : flatCap);
    if (change(written.join, line.join)) body.line(fmt::format("{} j", line.join));
    // PostScript refuses limits below 1. The order of the tests matters: a limit that isn't
    // written must not be noted as written.
    if (tellsMiterLimit(line) && change(written.miterLimit, std::max(line.miterLimit, 1.0)))
        body.line(fmt::format("{:g} M", *written.miterLimit));
}

void PsDriver::setCap(int cap) {
    if (written.cap == cap) return;
    body.line(fmt::format("{} J", cap));
    written.cap = cap;
}
