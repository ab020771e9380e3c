// A colour in the model in which it was chosen, beside what it looks like.
#pragma once

#include <string>

#include "platform/base/types.h"
#include "v3_engine/base/persistent.h"

class CV3Color final : public CV3Persistent {
public:
    enum Model : uint8_t { rgbModel, cmyk, hsb, hls, paletteEntry = 9, paletteColor = 97, secondCmyk, noColor };

    CV3Color() = default;
    explicit CV3Color(COLORREF color)
        : rgb(color)
        , value(color) {}

    static constexpr uint16_t typeCode = 10;
    uint16_t GetTypeCode() const override { return typeCode; }
    void Exchange(CV3Archive& archive, uint32_t version) override;

    Model model = rgbModel;
    COLORREF rgb = 0;
    uint32_t value = 0; // in its own model
    std::string name;
};
