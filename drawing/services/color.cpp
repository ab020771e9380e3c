/*
 * Keeps a colour as a model, a packed value, a palette id and the RGB equivalent in `cache`.
 * Changes of the value go through set(), which stores the first three and derives `cache`; a
 * getter returns the stored value for its own model and otherwise converts from RGB. Palette
 * colours are looked up again at each GetRGB() or GetName(), with `cache` and `name` as the
 * fallback when the palette or the entry is gone. SetType() works the other way round and derives
 * the value from `cache`.
 */
#include "drawing/services/color.h"

#include <fmt/format.h>

#include <algorithm>
#include <array>
#include <utility>

#include "drawing/services/palette.h"

using namespace ColorModel;

namespace {
struct ModelName {
    uint8_t model;
    const char* name;
};
constexpr ModelName modelNames[] = {{rgb, "RGB"},         {cmyk, "CMYK"},       {hsb, "HSB"},     {hsl, "HSL"},
                                    {palette, "Palette"}, {deleted, "Deleted"}, {paper, "Paper"}, {none, "No color"}};

constexpr uint8_t byteOf(uint32_t value, int index) { return uint8_t(value >> 8 * index); }
constexpr uint16_t upperHalf(uint32_t value) { return uint16_t(value >> 16); }

// Parses numbers with labels: for "R:255,G:0,B:0,Red" they are 255, 0, 0, and the rest is the name.
class Components {
public:
    explicit Components(std::string_view text)
        : rest(text) {
        // Drops the first label, so "R:255,G:0,B:0,Red" starts as "255,G:0,B:0,Red".
        next(':');
    }
    // The token may include the label of the next number: number(':') on "255,G:0,B:0,Red" takes
    // "255,G" and stops reading digits at the comma. Overflow wraps modulo 2^32, and a token
    // without digits gives 0.
    uint32_t number(char end) {
        std::string_view digits = next(end);
        digits.remove_prefix(std::min(digits.find_first_not_of(" \t"), digits.size()));
        const bool negative = digits.starts_with('-');
        if (negative || digits.starts_with('+')) digits.remove_prefix(1);
        uint32_t value = 0;
        for (; !digits.empty() && digits[0] >= '0' && digits[0] <= '9'; digits.remove_prefix(1))
            value = value * 10 + uint32_t(digits[0] - '0');
        // Unsigned negation wraps: "-1" becomes 0xFFFFFFFF, whose lowest byte is 255.
        return negative ? -value : value;
    }
    std::string name() const { return std::string(rest.substr(std::min(rest.find_first_not_of(','), rest.size()))); }

private:
    std::string_view next(char end) {
        // Leading separators are skipped, so a token is empty only at the end of the text. The
        // std::min calls turn npos into the length, since remove_prefix must not go beyond the
        // end.
        rest.remove_prefix(std::min(rest.find_first_not_of(end), rest.size()));
        const size_t length = std::min(rest.find(end), rest.size());
        const std::string_view token = rest.substr(0, length);
        rest.remove_prefix(std::min(length + 1, rest.size()));
        return token;
    }
    std::string_view rest;
};
} // namespace

const char* GetColorTypeString(int model) {
    for (const auto& known : modelNames)
        if (known.model == model) return known.name;
    return "Undefined type";
}

uint8_t GetColorTypeFromString(const std::string& name) {
    for (const auto& known : modelNames)
        if (known.name == name) return known.model;
    return none;
}

CColor::CColor(uint32_t rgb) { SetRGB(rgb); }
CColor::CColor(uint8_t model, uint32_t value, std::string name)
    : name(std::move(name)) {
    set(model, value, 0);
}
CColor::CColor(const tagCOLORDATALITE* data) { SetCDLite(data); }
CColor::CColor(const tagCOLORDATA* data)
    : CColor(static_cast<const tagCOLORDATALITE*>(data)) {
    // Set last, because SetCDLite clears the name.
    name = data->name;
}

CColor::CColor(const std::string& text, uint8_t model) {
    Components components(text);
    // Each call consumes text, so their order matters: braces guarantee evaluation from left to
    // right, which function arguments don't.
    auto numbers = [&](auto... ends) { return std::array{components.number(ends)...}; };
    uint32_t parsed = 0;
    switch (model) {
    case ColorModel::rgb: {
        const auto [r, g, b] = numbers(':', ':', ',');
        parsed = RGB(int(r), int(g), int(b));
        break;
    }
    case cmyk:
    case paper: {
        const auto [c, m, y, k] = numbers(':', ':', ':', ',');
        parsed = CMYK(uint8_t(c), uint8_t(m), uint8_t(y), uint8_t(k));
        break;
    }
    case hsb:
    case hsl: {
        const auto [h, s, b] = numbers(':', ':', ',');
        parsed = HSB(h, s, b);
        break;
    }
    default: break;
    }
    set(model, parsed, 0);
    // The remaining models ignore the text and get value 0 and no name.
    if (model <= hsl || model == paper) name = components.name();
}

// `palette` has to be assigned before the switch, as PalettetoRGB reads it. That function also
// starts from the old `cache`, which therefore survives if the entry isn't found. For `deleted`
// and unknown models `cache` isn't touched either.
void CColor::set(uint8_t newModel, uint32_t newValue, uint32_t newPalette) {
    model = newModel;
    value = newValue;
    palette = newPalette;
    switch (model) {
    case ColorModel::rgb: cache = value; break;
    case cmyk:
    case paper: cache = CMYKtoRGB(value); break;
    case hsb: cache = HSBtoRGB(value); break;
    case hsl: cache = HSLtoRGB(value); break;
    case ColorModel::palette: cache = PalettetoRGB(value); break;
    case none: cache = value = 0; break;
    }
}

void CColor::SetRGB(uint32_t rgb) { set(ColorModel::rgb, rgb, 0); }
void CColor::SetRGB(uint8_t r, uint8_t g, uint8_t b) { SetRGB(RGB(r, g, b)); }
void CColor::SetCMYK(uint32_t value) { set(cmyk, value, 0); }
void CColor::SetCMYK(uint8_t c, uint8_t m, uint8_t y, uint8_t k) { SetCMYK(CMYK(c, m, y, k)); }
void CColor::SetHSB(uint32_t value) { set(hsb, value, 0); }
void CColor::SetHSB(uint16_t h, uint8_t s, uint8_t b) { SetHSB(HSB(h, s, b)); }
void CColor::SetHSL(uint32_t value) { set(hsl, value, 0); }
void CColor::SetHSL(uint16_t h, uint8_t s, uint8_t l) { SetHSL(HSL(h, s, l)); }
// Stores the id and not the pointer, so the colour neither keeps the palette alive nor is left
// with a dangling pointer.
void CColor::SetPalette(const CKWPalette* owner, uint32_t index) {
    set(ColorModel::palette, index, owner ? owner->id() : 0);
}
void CColor::SetPalette(uint32_t index) { set(ColorModel::palette, index, palette); }
void CColor::SetCDLite(const tagCOLORDATALITE* data) {
    name.clear();
    set(uint8_t(data->model), data->color, data->palette);
}

void CColor::SetName(const std::string& newName) {
    name = newName;
    const auto owner = model == ColorModel::palette ? CKWPalette::withId(palette) : nullptr;
    // The entry may be this very object, whose name is already set.
    if (CColor* entry = owner ? owner->GetColor(value) : nullptr; entry && entry != this) entry->name = newName;
}

const char* CColor::GetTypeString() const { return GetColorTypeString(model); }
std::string CColor::GetName() const {
    const auto owner = model == ColorModel::palette ? CKWPalette::withId(palette) : nullptr;
    const CColor* entry = owner ? owner->GetColor(value) : nullptr;
    return entry ? entry->name : name;
}

// An entry may be a palette colour itself, and even refer to its own palette, so the depth is limited.
uint32_t CColor::PalettetoRGB(uint32_t index) const {
    // The search starts with the colour's own `cache`, and each entry found replaces it, so a
    // broken link gives the RGB of the last entry reached. An entry that refers to itself ends
    // after 8 rounds with its own `cache`.
    constexpr int deepest = 8;
    uint32_t found = cache, number = palette;
    for (int level = 0; level < deepest; ++level) {
        const auto owner = CKWPalette::withId(number);
        const CColor* entry = owner ? owner->GetColor(index) : nullptr;
        if (!entry) break;
        found = entry->cache;
        if (entry->model != ColorModel::palette) break;
        number = entry->palette;
        index = entry->value;
    }
    return found;
}

uint32_t CColor::GetRGB(int plate) const {
    if (plate == ColorPlate::all) return model == ColorModel::palette ? PalettetoRGB(value) : cache;
    if (plate < ColorPlate::cyan || plate > ColorPlate::black) return RGB(255, 255, 255);
    // Cyan is in byte 3 and black in byte 0, so this needs plates numbered consecutively from cyan
    // to black. 40 percent of ink gives the grey 60 * 255 / 100 = 153.
    const int percent = byteOf(GetCMYK(), ColorPlate::black - plate);
    const int gray = (100 - percent) * 255 / 100;
    return RGB(gray, gray, gray);
}

uint8_t CColor::GetRed() const { return byteOf(GetRGB(), 0); }
uint8_t CColor::GetGreen() const { return byteOf(GetRGB(), 1); }
uint8_t CColor::GetBlue() const { return byteOf(GetRGB(), 2); }
// The stored value is returned as it is, because a detour through RGB loses the split between
// inks: CMYK 50,0,0,60 would come back as 40,0,0,60.
uint32_t CColor::GetCMYK() const { return model == cmyk || model == paper ? value : RGBtoCMYK(GetRGB()); }
uint8_t CColor::GetCyan() const { return byteOf(GetCMYK(), 3); }
uint8_t CColor::GetMagenta() const { return byteOf(GetCMYK(), 2); }
uint8_t CColor::GetYellow() const { return byteOf(GetCMYK(), 1); }
uint8_t CColor::GetBlack() const { return byteOf(GetCMYK(), 0); }
uint32_t CColor::GetHSB() const { return model == hsb ? value : RGBtoHSB(GetRGB()); }
uint16_t CColor::GetHue() const { return upperHalf(GetHSB()); }
uint8_t CColor::GetSaturation() const { return byteOf(GetHSB(), 1); }
uint8_t CColor::GetBrightness() const { return byteOf(GetHSB(), 0); }
uint32_t CColor::GetHSL() const { return model == hsl ? value : RGBtoHSL(GetRGB()); }
uint16_t CColor::GetHSLHue() const { return upperHalf(GetHSL()); }
uint8_t CColor::GetHSLSaturation() const { return byteOf(GetHSL(), 1); }
uint8_t CColor::GetHSLLumidity() const { return byteOf(GetHSL(), 0); }
uint32_t CColor::GetPaletteIndex() const { return model == ColorModel::palette ? value : 0; }

void CColor::GetCDLite(tagCOLORDATALITE* data) const { *data = {.model = model, .color = value, .palette = palette}; }
void CColor::FillColorData(tagCOLORDATA* data) const {
    GetCDLite(data);
    data->name = name;
}
// Compares the stored fields and not the current palette entry: two colours with the same entry
// differ if one took its `cache` before a change of the entry and the other after it.
bool CColor::operator==(const CColor& other) const {
    return model == other.model && cache == other.cache && value == other.value && palette == other.palette &&
           name == other.name;
}

void CColor::SetType(uint8_t newModel) {
    if (newModel == model) return;
    const bool wasEntry = model == ColorModel::palette;
    if (newModel == deleted) { // only palette entries can be deleted: the colour becomes a copy of the deleted entry
        const auto owner = wasEntry ? CKWPalette::withId(palette) : nullptr;
        const CColor* entry = owner ? owner->GetColor(value) : nullptr;
        if (entry && entry->model == deleted) *this = *entry;
        return;
    }
    // Must precede the change of `model`, since GetName() asks the palette only while the model is
    // `palette`.
    if (wasEntry) name = GetName();
    model = newModel;
    // `cache` stays, so the look is kept and the way back is exact: red becomes CMYK 0,100,100,0
    // and then the same red again.
    switch (model) {
    case cmyk:
    case paper: value = RGBtoCMYK(cache); break;
    case hsb: value = RGBtoHSB(cache); break;
    case hsl: value = RGBtoHSL(cache); break;
    case ColorModel::palette: value = RGBtoPalette(cache); break;
    case ColorModel::rgb: value = cache; break;
    default:
        // A former palette colour keeps its index as the value.
        if (!wasEntry) value = cache;
    }
}

std::string CColor::components(char separator) const {
    // The comma fold runs from left to right, so `labels` advances in step with the values:
    // "R:255", then ",G:0". There must be a label for each value. fmt prints uint8_t as a number,
    // not as a character.
    auto join = [&](const char* labels, auto... values) {
        std::string text;
        ((text += fmt::format("{}{}:{}", text.empty() ? "" : std::string(1, separator), *labels++, values)), ...);
        return text;
    };
    switch (model) {
    case cmyk:
    case paper: return join("CMYK", GetCyan(), GetMagenta(), GetYellow(), GetBlack());
    case hsb: return join("HSB", GetHue(), GetSaturation(), GetBrightness());
    case hsl: return join("HSL", GetHSLHue(), GetHSLSaturation(), GetHSLLumidity());
    // Palette colours are written as the RGB that their entry has now.
    default: return join("RGB", GetRed(), GetGreen(), GetBlue());
    }
}
// The last comma is there even if the name is empty, as in "R:0,G:0,B:0,".
std::string CColor::GetColorString() const { return components(',') + "," + name; }
std::string CColor::GetColorStringShort() const { return components(' '); }
