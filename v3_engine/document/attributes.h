// How an object looks: its outline, fill and shadow. Each object has its own.
#pragma once

#include <vector>

#include "v3_engine/base/bounds.h"
#include "v3_engine/base/color_ramp.h"
#include "v3_engine/document/pictures.h"

class CV3Pen final : public CV3Persistent {
public:
    static constexpr uint16_t typeCode = 22;
    uint16_t GetTypeCode() const override { return typeCode; }
    void Exchange(CV3Archive& archive, uint32_t version) override;
    CV3Pen WithColor(const CV3Color* to) const; // an outline that wasn't there is solid then; null takes it away

    static constexpr int32_t noOutline = 99;
    int32_t style = noOutline;            // 0 solid, 1 to 4 dashed
    int32_t width = 0;                    // document units; 0 = one pixel
    int32_t startArrow = 0, endArrow = 0; // of open paths; 0 = none
    CV3Color color;
};

class CV3Fill final : public CV3Persistent {
public:
    static constexpr uint16_t typeCode = 12;
    uint16_t GetTypeCode() const override { return typeCode; }
    void Exchange(CV3Archive& archive, uint32_t version) override;

    // 2 to 7 are gradients.
    enum Kind : int32_t { none, solid, linear, radial, conical, cross, square, rizori, bitmap };
    struct Bitmap {
        CV3PictureUse image;
        int32_t valueA = 0; // the values and percentages are kept for other programs
        int32_t isTiled = 0, percentX = 100, percentY = 100, valueB = 255, valueC = 0;
        int32_t tileWidth = 0, tileHeight = 0; // document units
        int32_t keepsAspect = 1;
    };

    bool IsGradient() const { return kind >= linear && kind <= rizori; }
    void SetKind(Kind to); // what is no bitmap fill any more gives its picture back
    void AdjustLightness(int percent);
    void MoveTo(const std::shared_ptr<CV3Pictures>& pictures); // of another document; takes a copy of the picture along

    Kind kind = none;
    // Of gradients: the centre in percent of the shape, whole degrees, and how many bands.
    int32_t centerX = 0, centerY = 0, angle = 0, steps = 0;
    CV3Color color;                  // of a solid fill
    std::vector<CV3ColorStop> stops; // ascending
    Bitmap picture;
};

class CV3Shadow final : public CV3Persistent {
public:
    static constexpr uint16_t typeCode = 24;
    uint16_t GetTypeCode() const override { return typeCode; }
    void Exchange(CV3Archive& archive, uint32_t version) override;

    enum OffsetKind : int32_t { units, percent }; // others count as a tenth of the object
    enum Type : int32_t { off, colored, tinted }; // the low four bits of type

    OffsetKind kind = units;
    int32_t type = off;
    int32_t offsetX = 0, offsetY = 0;
    int32_t strength = 0; // percent, of a tinted one
    CV3Color color;

    Type GetType() const { return Type(type & 0xF); }
    POINT GetOffset(const CV3Bounds& shape) const; // of which it is the shadow
};
