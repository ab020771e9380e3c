/*
 * Keeps a colour as a value in its own model together with the RGB to show. A colour that refers
 * to a palette entry looks it up through entry() and falls back to its stored RGB when the palette
 * is gone. Changes go through Set(), which recomputes the RGB and drops the palette, or
 * ConvertToModel(), which derives the value from the RGB.
 */
#include "v3_engine/base/color.h"

#include <optional>

#include "drawing/services/color.h"
#include "platform/base/numbers.h"
#include "v3_engine/base/archive.h"
#include "v3_engine/base/palette.h"

namespace {
const PersistentClass<CV3Color> colors("colour");

// A little less than a hundredth: the colours of stored drawings were computed with this factor.
constexpr double hundredth = double(0.01f);

// Converts a value of a colour model to RGB and back; nullopt for models that have no conversion.
std::optional<COLORREF> toRGB(CV3Color::Model model, uint32_t value) {
    switch (model) {
    case CV3Color::cmyk:
    case CV3Color::secondCmyk: return CColor::CMYKtoRGB(value);
    case CV3Color::hsb: return CColor::HSBtoRGB(value);
    case CV3Color::hls: return CColor::HSLtoRGB(value);
    case CV3Color::noColor: return 0;
    case CV3Color::rgbModel: return value;
    default: return std::nullopt;
    }
}
std::optional<uint32_t> fromRGB(CV3Color::Model model, COLORREF rgb) {
    switch (model) {
    case CV3Color::cmyk:
    case CV3Color::secondCmyk: return CColor::RGBtoCMYK(rgb);
    case CV3Color::hsb: return CColor::RGBtoHSB(rgb);
    case CV3Color::hls: return CColor::RGBtoHSL(rgb);
    case CV3Color::paletteEntry: return 0;
    case CV3Color::rgbModel: return rgb;
    default: return std::nullopt;
    }
}
} // namespace

CV3Color::CV3Color(const CV3ColorValue& from)
    : name(from.name)
    , palette(from.palette) {
    model = Model(from.model);
    // Model and value have to be set before entry() is called, since it looks them up in the
    // palette. If there is neither an entry nor a conversion, the low 24 bits of the value serve
    // as RGB.
    value = model == noColor ? 0 : from.value;
    const CV3Color* found = entry();
    rgb = found ? found->rgb : toRGB(model, value).value_or(value & 0xFFFFFF);
}

void CV3Color::Exchange(CV3Archive& archive, uint32_t) {
    archive.Values(model, rgb, value);
    archive.Unused(); // formerly the address of a palette
    archive.Text(name);
    // The link to the palette isn't stored, so until it is set again, a palette entry shows the
    // RGB from the file.
    if (archive.IsLoading()) palette.reset();
}

// The result belongs to the palette and isn't kept alive by this call, so use it at once.
const CV3Color* CV3Color::entry() const {
    const auto owner = model == paletteEntry ? palette.lock() : nullptr;
    return owner ? owner->GetColor(value) : nullptr;
}

CV3ColorValue CV3Color::GetInfo() const { return {model, value, palette.lock(), name}; }

COLORREF CV3Color::GetRGB() const {
    const CV3Color* found = entry();
    return found ? found->rgb : rgb;
}
uint32_t CV3Color::GetCMYK() const { return model == cmyk ? value : CColor::RGBtoCMYK(GetRGB()); }
uint32_t CV3Color::GetHLS() const { return model == hls ? value : CColor::RGBtoHSL(rgb); }

COLORREF CV3Color::GetComponent(Component component) const {
    if (component == composite) return GetRGB();
    if (component < cyan || component > black) return RGB(255, 255, 255);
    // Black is in the lowest byte, and each component before it is 8 bits higher. 40 percent of
    // ink gives a grey of 60 * 255 / 100 = 153.
    const int percent = int(GetCMYK() >> 8 * (black - component) & 0xFF);
    const int grey = (100 - percent) * 255 / 100;
    return RGB(grey, grey, grey);
}

void CV3Color::Set(Model in, uint32_t to) {
    model = in;
    value = to;
    // A model without a conversion keeps the RGB it had.
    rgb = toRGB(in, to).value_or(rgb);
    palette.reset();
}

void CV3Color::SetName(const std::string& to) {
    if (const auto owner = model == paletteEntry ? palette.lock() : nullptr) owner->SetColorName(value, to);
    name = to;
}

void CV3Color::ConvertToModel(Model to) {
    if (to == model) return;
    const CV3Color* found = entry();
    if (to == paletteColor) { // only for colours that a palette defines: copies that of the entry
        if (found && found->model == paletteColor) *this = CV3Color(*found);
        return;
    }
    if (found) name = found->name;
    // Has to come before the model changes, because the fallback depends on the old one.
    value = fromRGB(to, rgb).value_or(model == paletteEntry ? value : rgb);
    model = to;
}

void CV3Color::AdjustLightness(int percent) {
    // The way to black or white, in percent of the lightness.
    auto step = [percent](int from) { return cut((percent < 0 ? from : 100 - from) * hundredth * percent); };
    const COLORREF shown = GetRGB();
    const int red = GetRValue(shown);
    // Greys are computed directly and end up as RGB whatever their model was. At 50 percent, a red
    // of 115 has lightness 45, gains 27 and becomes 72 * 255 / 100 = 183.
    if (red == GetGValue(shown) && red == GetBValue(shown)) {
        const int lightness = red * 100 / 255, grey = (lightness + step(lightness)) * 255 / 100;
        return Set(rgbModel, RGB(grey, grey, grey));
    }
    const Model before = model;
    const uint32_t old = GetHLS();
    const int lightness = int(old & 0xFF);
    // Only the low byte, the lightness, is replaced; the other parts of the value stay.
    Set(hls, (old & ~0xFFu) | uint8_t(lightness + step(lightness)));
    ConvertToModel(before);
}
