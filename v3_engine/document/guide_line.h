// Lines on a page that show where things belong: its margins, and those that somebody drew.
#pragma once

#include <optional>

#include "platform/base/types.h"
#include "v3_engine/base/persistent.h"

class CV3Mapper;

class CV3GuideBase : public CV3Persistent {
public:
    static constexpr uint16_t typeCode = 11;
    uint16_t GetTypeCode() const override { return typeCode; }
    void Exchange(CV3Archive& archive, uint32_t version) override;
    // Only what lies within the clip, in document units.
    virtual void Draw(HDC, const CV3Mapper&, const RECT& /*clip*/, bool /*highlight*/) const {}

    bool isFixed = false; // can't be dragged
    bool isHighlighted = false;
};

class CV3GuideLine final : public CV3GuideBase {
public:
    static constexpr uint16_t typeCode = 13;
    uint16_t GetTypeCode() const override { return typeCode; }
    void Exchange(CV3Archive& archive, uint32_t version) override;
    void Draw(HDC dc, const CV3Mapper& mapper, const RECT& clip, bool highlight) const override;

    CV3GuideLine() = default;
    CV3GuideLine(bool horizontal, LONG position, LONG from, LONG to);

    // Only a limited one takes the ends.
    void Set(bool horizontal, LONG position, LONG from, LONG to);
    struct Placement {
        enum Kind : int32_t { vertical, horizontal, limited };
        int32_t kind; // horizontal and limited add up
        LONG position, from, to;
    };
    Placement GetPlacement(POINT moved) const;
    // Draws the point to the line when it lies nearer than the tolerance and than what it was drawn to before.
    bool SnapTest(POINT point, POINT& snapped, POINT& distance, LONG tolerance) const;
    // How far off it lies, when it can be grabbed there.
    std::optional<LONG> HitDistance(POINT point, const CV3Mapper& mapper) const;

    bool isLimited = false, isHorizontal = false;
    LONG position = 0;     // y of a horizontal one, x of a vertical one
    LONG from = 0, to = 0; // its ends, while it is limited
};
