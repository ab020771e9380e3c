// A colour in one of several models, with an optional name and its RGB equivalent.
#pragma once

#include <string>

#include "common/drawing/colors.h"
#include "common/drawing/draw_device.h"
#include "drawing/services/object_base.h"

#pragma GCC visibility push(default)

class CKWPalette;

namespace ColorModel {
enum : uint8_t {
    rgb = 0,     // red in the low byte, then green, blue, and 0
    cmyk = 1,    // from the highest byte: cyan, magenta, yellow, black, each 0 to 100
    hsb = 2,     // hue 0 to 359 in the upper half, then saturation and brightness, each 0 to 100
    hsl = 3,     // like hsb, with lightness in place of brightness
    palette = 9, // index of an entry in a palette
    deleted = 97,
    paper = 98, // handled like cmyk
    none = 99,
};
}

// The complete data of a colour, including its name.
struct tagCOLORDATA : tagCOLORDATALITE {
    std::string name;
};

class CColor : public CObjBase {
public:
    CColor() = default; // black
    explicit CColor(uint32_t rgb);
    CColor(uint8_t model, uint32_t value, std::string name = {});
    explicit CColor(const tagCOLORDATA* data);
    explicit CColor(const tagCOLORDATALITE* data);
    CColor(const std::string& text, uint8_t model); // `text` is the result of GetColorString() for that model

    static constexpr uint32_t HSB(uint32_t h, uint32_t s, uint32_t b) { return h * 65536 + s * 256 + b; }
    static constexpr uint32_t HSL(uint32_t h, uint32_t s, uint32_t l) { return HSB(h, s, l); }
    static constexpr uint32_t Palette(uint8_t, uint32_t index) { return index; }
    static constexpr uint32_t CMYK(uint8_t c, uint8_t m, uint8_t y, uint8_t k) {
        return uint32_t(c) << 24 | uint32_t(m) << 16 | uint32_t(y) << 8 | k;
    }

    void SetRGB(uint32_t rgb);
    void SetRGB(uint8_t r, uint8_t g, uint8_t b);
    void SetCMYK(uint32_t cmyk);
    void SetCMYK(uint8_t c, uint8_t m, uint8_t y, uint8_t k);
    void SetHSB(uint32_t hsb);
    void SetHSB(uint16_t h, uint8_t s, uint8_t b);
    void SetHSL(uint32_t hsl);
    void SetHSL(uint16_t h, uint8_t s, uint8_t l);
    void SetPalette(const CKWPalette* palette, uint32_t index);
    void SetPalette(uint32_t index); // `index` refers to the colour's own palette
    void SetPalette(uint8_t, int32_t index) { SetPalette(uint32_t(index)); } // the number of the palette is ignored
    void SetName(const std::string& name); // for palette colours the entry is renamed too
    void SetCDLite(const tagCOLORDATALITE* data);

    uint8_t GetType() const { return model; }
    const char* GetTypeString() const;
    std::string GetName() const; // for palette colours the name of the entry
    uint8_t GetRed() const;
    uint8_t GetGreen() const;
    uint8_t GetBlue() const;
    uint8_t GetCyan() const;
    uint8_t GetMagenta() const;
    uint8_t GetYellow() const;
    uint8_t GetBlack() const;
    uint16_t GetHue() const;
    uint8_t GetSaturation() const;
    uint8_t GetBrightness() const;
    uint16_t GetHSLHue() const;
    uint8_t GetHSLSaturation() const;
    uint8_t GetHSLLumidity() const;
    uint32_t GetCMYK() const;
    uint32_t GetHSB() const;
    uint32_t GetHSL() const;
    uint32_t GetPalette() const { return GetPaletteIndex(); }
    uint32_t GetPaletteIndex() const;
    uint32_t GetPaletteNumber() const { return 0; } // not supported

    // A plate other than `all` returns its grey value, `none` returns white.
    uint32_t GetRGB(int plate = ColorPlate::all) const;
    operator uint32_t() const { return cache; }
    void FillColorData(tagCOLORDATA* data) const;
    void GetCDLite(tagCOLORDATALITE* data) const;
    bool operator==(const CColor& other) const;

    void SetType(uint8_t newModel);
    void ConvertToRGB() { SetType(ColorModel::rgb); }
    void ConvertToCMYK() { SetType(ColorModel::cmyk); }
    void ConvertToHSB() { SetType(ColorModel::hsb); }
    void ConvertToHSL() { SetType(ColorModel::hsl); }
    void ConvertToPalette() { SetType(ColorModel::palette); }
    void AdjustBright(int percent); // positive: towards white, negative: towards black; converts the colour to RGB

    static uint32_t HSBtoRGB(uint32_t hsb);
    static uint32_t RGBtoHSB(uint32_t rgb);
    static uint32_t HSLtoRGB(uint32_t hsl);
    static uint32_t RGBtoHSL(uint32_t rgb);
    static uint32_t CMYKtoRGB(uint32_t cmyk);
    static uint32_t RGBtoCMYK(uint32_t rgb);
    uint32_t PalettetoRGB(uint32_t index) const; // uses the colour's own palette
    static uint32_t RGBtoPalette(uint32_t) { return 0; }

    std::string GetColorString() const; // for example "R:255,G:0,B:0,Red"
    std::string GetColorStringShort() const;

private:
    void set(uint8_t newModel, uint32_t newValue, uint32_t newPalette);
    std::string components(char separator) const;

    uint8_t model = ColorModel::rgb;
    uint32_t cache = 0; // RGB equivalent at the time when the value was set
    uint32_t value = 0;
    uint32_t palette = 0; // CKWPalette::id(); if the palette is deleted, `cache` is used
    std::string name;
};

// `name` must match exactly, else the result is that of "No color".
uint8_t GetColorTypeFromString(const std::string& name);
const char* GetColorTypeString(int model);

#pragma GCC visibility pop
