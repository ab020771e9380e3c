// Guide lines on a page: those of its margins, and those that users have drawn.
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
    // Draws only what lies within `clip`, which is in document units.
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

    // Takes the ends over only if the line is limited.
    void Set(bool horizontal, LONG position, LONG from, LONG to);
    struct Placement {
        enum Kind : int32_t { vertical, horizontal, limited };
        int32_t kind; // flags: can be horizontal and limited
        LONG position, from, to;
    };
    Placement GetPlacement(POINT moved) const;
    // Moves the point to the line if it is closer than the tolerance and than `distance`, that of the line to which the
    // point was moved before.
    bool SnapTest(POINT point, POINT& snapped, POINT& distance, LONG tolerance) const;
    // The distance to the point, if the line can be dragged from there.
    std::optional<LONG> HitDistance(POINT point, const CV3Mapper& mapper) const;

    bool isLimited = false, isHorizontal = false;
    LONG position = 0;     // y if horizontal, else x
    LONG from = 0, to = 0; // the ends, if limited
};
