// A named list of colours in a document.
#pragma once

#include "v3_engine/base/color.h"
#include "v3_engine/base/list.h"

class CV3Palette final : public CV3Persistent {
public:
    static constexpr uint16_t typeCode = 256;
    uint16_t GetTypeCode() const override { return typeCode; }
    void Exchange(CV3Archive& archive, uint32_t version) override;

    CV3Palette() = default;
    CV3Palette(std::string name, CV3Color::Model model, bool isEditable)
        : name(std::move(name))
        , model(model)
        , isEditable(isEditable) {}

    const std::string& GetName() const { return name; }
    CV3Color::Model GetModel() const { return model; }
    size_t GetCount() const { return colors.GetCount(); }
    const CV3Color* GetColor(size_t index) const; // null if there is no such index

    // These return false, and change nothing, if the palette isn't editable.
    bool SetName(const std::string& to);
    bool AddColor(const CV3Color& color); // adds a copy, converted to the palette's model
    bool SetColorName(size_t index, const std::string& to);

    // The palette of new documents: 66 colours, from dark to light, with names in the user's language.
    static std::shared_ptr<CV3Palette> CreateStandard();

private:
    std::string name = "noname";
    CV3Color::Model model = CV3Color::rgbModel;
    bool isEditable = true;
    CV3List<CV3Color> colors;
};
