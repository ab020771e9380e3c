// A colour in the model in which it was chosen, beside what it looks like.
#pragma once

#include <memory>
#include <string>

#include "platform/base/types.h"
#include "v3_engine/base/persistent.h"

class CV3Palette;

// What callers exchange.
struct CV3ColorValue {
    uint32_t model = 0, value = 0;
    std::shared_ptr<CV3Palette> palette; // of an entry
    std::string name;
};

class CV3Color final : public CV3Persistent {
public:
    enum Model : uint8_t { rgbModel, cmyk, hsb, hls, paletteEntry = 9, paletteColor = 97, secondCmyk, noColor };
    // What a printer separates; an ink shows as grey, white for none of it.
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
    // Of an entry as the palette has it now, while there is the palette.
    COLORREF GetRGB() const;
    uint32_t GetCMYK() const; // packed like the values of these models
    uint32_t GetHLS() const;
    COLORREF GetComponent(Component component) const;

    void Set(Model in, uint32_t to);     // keeps the name
    void SetName(const std::string& to); // also that of the entry
    void ConvertToModel(Model to);
    void AdjustLightness(int percent); // towards white, or below 0 towards black

    Model model = rgbModel;
    COLORREF rgb = 0;
    // In its own model: cyan, magenta, yellow and black from the highest byte; or the hue in the upper half, then
    // saturation and brightness or lightness; or the number of an entry. Percent and whole degrees.
    uint32_t value = 0;
    std::string name;

private:
    const CV3Color* entry() const;     // null: there is no palette
    std::weak_ptr<CV3Palette> palette; // files held its address: what comes from one has none
};
