/*
 * Turns the definition of a PostScript colour space into a converter to RGB with 8 bits per
 * component. The constructor first picks a simple kind by the number of components, then replaces
 * it if the definition is calibrated, indexed or a tint space. Indexed and tint spaces build a
 * further ColorSpace for their base. An indexed space converts its whole table in advance, so that
 * color() only looks entries up.
 */
#include "graphic_filters/import/psimport/color_space.h"

namespace {
constexpr int deepestSpace = 4;

// NaN is the value that differs from itself. It becomes 0, because std::clamp would pass it on to
// std::lround.
uint8_t byteOf(double part) { return part == part ? uint8_t(std::lround(std::clamp(part, 0.0, 1.0) * 255)) : 0; }

size_t componentsOf(const Value& definition, size_t otherwise) {
    struct Known {
        std::string_view name;
        size_t components;
    };
    constexpr Known known[] = {{"DeviceGray", 1},   {"DeviceRGB", 3},   {"DeviceCMYK", 4},
                               {"CIEBasedA", 1},    {"CIEBasedABC", 3}, {"CIEBasedDEF", 3},
                               {"CIEBasedDEFG", 4}, {"Indexed", 1},     {"Separation", 1}};
    // A space is either a name alone or an array that begins with its name.
    const Value& name = definition.items.empty() ? definition : definition.items[0];
    for (const Known& each : known)
        if (name.text == each.name) return each.components;
    if (definition.items.size() < 2) return otherwise;
    if (name.text == "ICCBased") return size_t(std::clamp(definition.items[1]["N"].numberOr(3), 1.0, 4.0));
    // The second item of DeviceN lists the names of its colorants, one for each component.
    if (name.text == "DeviceN") return std::max<size_t>(definition.items[1].items.size(), 1);
    return otherwise;
}
} // namespace

ColorSpace::ColorSpace(const Value& definition, size_t components)
    : ColorSpace(definition, components, 0) {}

ColorSpace::ColorSpace(const Value& definition, size_t components, int depth)
    : count(componentsOf(definition, components)) {
    // Two components count as Gray, of which color() uses the first.
    kind = count >= 4 ? Cmyk : count == 3 ? Rgb : Gray;
    const std::vector<Value>& parts = definition.items;
    if (parts.size() > 1 && (parts[0].text == "CIEBasedABC" || parts[0].text == "CIEBasedA")) {
        kind = Calibrated;
        calibrated = std::make_shared<CalibratedColor>(parts[1], parts[0].text == "CIEBasedA");
    }
    // Indexed, Separation and DeviceN need four items. Shorter or too deeply nested definitions
    // keep the simple kind chosen above.
    if (parts.size() < 4 || depth > deepestSpace) return;
    if (parts[0].text == "Indexed") {
        readTable(definition, depth);
    } else if (parts[0].text == "Separation" || parts[0].text == "DeviceN") {
        kind = Tinted;
        // std::make_shared can't call the private constructor, so the object is created here and
        // moved.
        base = std::make_shared<ColorSpace>(ColorSpace(parts[2], 1, depth + 1));
        tint = Function(parts[3]);
    }
}

void ColorSpace::readTable(const Value& definition, int depth) {
    const ColorSpace colors(definition.items[1], 3, depth + 1);
    // At least 0, so the table has at least one entry; color() relies on that. The upper limit
    // bounds the memory that a document can demand.
    const int highest = int(std::clamp(definition.items[2].numberOr(0), 0.0, 4095.0));
    const std::string& bytes = definition.items[3].text;
    const Function procedure =
        definition.items[3].kind == Value::Procedure ? Function(definition.items[3]) : Function();
    kind = Indexed;
    for (int i = 0; i <= highest; ++i) {
        const double index = i;
        std::vector<double> parts;
        if (definition.items[3].kind == Value::Procedure) {
            parts = procedure(std::span(&index, 1));
        } else {
            // The components of an entry lie together: with an RGB base, entry 2 uses bytes 6 to
            // 8. If the string is too short, color() takes the missing ones as 0.
            for (size_t part = 0, at = size_t(i) * colors.count; part < colors.count && at < bytes.size(); ++part, ++at)
                parts.push_back(uint8_t(bytes[at]) / 255.0);
        }
        table.push_back(colors.color(parts));
    }
}

ColorValue ColorSpace::color(std::span<const double> parts) const {
    const auto part = [&](size_t index) { return index < parts.size() ? parts[index] : 0; };
    const auto rgb = [](double red, double green, double blue) {
        return ColorValue{ColorValue::Rgb, {byteOf(red), byteOf(green), byteOf(blue), 0}};
    };
    switch (kind) {
    case Gray: return rgb(part(0), part(0), part(0));
    case Rgb: return rgb(part(0), part(1), part(2));
    // Cyan 0.2 and black 0.5 leave red 0.3. Sums above 1 become negative, which byteOf turns into
    // 0.
    case Cmyk: return rgb(1 - part(0) - part(3), 1 - part(1) - part(3), 1 - part(2) - part(3));
    // Indices outside the table use its nearest end, and fractions are dropped: 2.9 gives entry 2.
    case Indexed: return table[size_t(std::clamp(part(0), 0.0, double(table.size() - 1)))];
    case Tinted: return base->color(tint(parts));
    case Calibrated: {
        const std::array<double, 3> seen = calibrated->rgb(parts);
        return rgb(seen[0], seen[1], seen[2]);
    }
    }
    return {};
}
