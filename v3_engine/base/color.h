// A colour: its value in the colour model in which it was chosen, and its RGB value.
#pragma once

#include <memory>
#include <string>

#include "platform/base/types.h"
#include "v3_engine/base/persistent.h"

class CV3Palette;

// A colour as callers pass it.
struct CV3ColorValue {
    uint32_t model = 0, value = 0;
    std::shared_ptr<CV3Palette> palette; // of a palette entry
    std::string name;
};

class CV3Color final : public CV3Persistent {
public:
    enum Model : uint8_t { rgbModel, cmyk, hsb, hls, paletteEntry = 9, paletteColor = 97, secondCmyk, noColor };
    // The plates that a printer separates. The amount of one ink is returned as grey; white: none.
    enum Component : int32_t { composite = 1, cyan, magenta, yellow, black };

    CV3Color() = default;
    explicit CV3Color(COLORREF color)
        : rgb(color)
        , value(color) {}
    explicit CV3Color(const CV3ColorValue& from);

    static constexpr uint16_t typeCode = 10;
    uint16_t GetTypeCode() const override { return typeCode; }
    void Exchange(CV3Archive& archive, uint32_t version) override;

    CV3ColorValue GetInfo() const;
    // For a palette entry: its present colour, as long as the palette exists.
    COLORREF GetRGB() const;
    uint32_t GetCMYK() const; // packed like the values of these models
    uint32_t GetHLS() const;
    COLORREF GetComponent(Component component) const;

    void Set(Model in, uint32_t to);     // keeps the name
    void SetName(const std::string& to); // also renames the palette entry
    void ConvertToModel(Model to);
    void AdjustLightness(int percent); // positive: towards white, negative: towards black

    Model model = rgbModel;
    COLORREF rgb = 0;
    // The value in this model. CMYK: cyan, magenta, yellow and black from the highest byte. HSB and HLS: the hue in the
    // upper half, then saturation and brightness or lightness. Palette entries: the index. In percent and whole
    // degrees.
    uint32_t value = 0;
    std::string name;

private:
    const CV3Color* entry() const;     // null if it isn't a palette entry, or the palette is gone
    std::weak_ptr<CV3Palette> palette; // null after reading, since files have no reference to it
};
