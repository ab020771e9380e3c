// The look of an object: its outline, fill and shadow.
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
    CV3Pen WithColor(const CV3Color* to) const; // a missing outline becomes a solid one; null: no outline

    static constexpr int32_t noOutline = 99;
    int32_t style = noOutline;            // 0 solid, 1 to 4 dashed
    int32_t width = 0;                    // document units; 0 = one pixel
    int32_t startArrow = 0, endArrow = 0; // arrows at the ends of open paths; 0 = none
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
        int32_t valueA = 0; // unknown values, stored for other programs, as are the percentages
        int32_t isTiled = 0, percentX = 100, percentY = 100, valueB = 255, valueC = 0;
        int32_t tileWidth = 0, tileHeight = 0; // document units
        int32_t keepsAspect = 1;
    };

    bool IsGradient() const { return kind >= linear && kind <= rizori; }
    void SetKind(Kind to); // releases the picture if it isn't a bitmap fill any more
    void AdjustLightness(int percent);
    // Moves it to the pictures of another document, with a copy of its own.
    void MoveTo(const std::shared_ptr<CV3Pictures>& pictures);

    Kind kind = none;
    // For gradients: the centre in percent of the shape, the angle in whole degrees, and the number of bands.
    int32_t centerX = 0, centerY = 0, angle = 0, steps = 0;
    CV3Color color;                  // of a solid fill
    std::vector<CV3ColorStop> stops; // in ascending order
    Bitmap picture;
};

class CV3Shadow final : public CV3Persistent {
public:
    static constexpr uint16_t typeCode = 24;
    uint16_t GetTypeCode() const override { return typeCode; }
    void Exchange(CV3Archive& archive, uint32_t version) override;

    // Other values: no offset when painted, a tenth of the object's size when converted.
    enum OffsetKind : int32_t { units, percent };
    enum Type : int32_t { off, colored, tinted }; // the low four bits of the field `type`

    OffsetKind kind = units;
    int32_t type = off;
    int32_t offsetX = 0, offsetY = 0;
    int32_t strength = 0; // percent, if tinted
    CV3Color color;

    Type GetType() const { return Type(type & 0xF); }
    POINT GetOffset(const CV3Bounds& shape) const; // shape: the bounds of the object that has the shadow
};
