// Colours at places from 0 to 100 percent: what gradients and blends run through.
#pragma once

#include <span>
#include <vector>

#include "v3_engine/base/color.h"

struct CV3ColorStop {
    CV3Color color;
    int32_t position = 0; // percent
};

// Between two stops each channel is mixed; outside of all stands the nearest one. The stops ascend.
COLORREF colorAt(std::span<const CV3ColorStop> stops, int position);

// Puts the stop before those at the same position or beyond it.
enum class SamePosition { keepBoth, keepOld };
void insertStop(std::vector<CV3ColorStop>& stops, const CV3Color& color, int32_t position, SamePosition same);

class CV3ColorSteps final : public CV3Persistent {
public:
    static constexpr uint16_t typeCode = 33;
    uint16_t GetTypeCode() const override { return typeCode; }
    void Exchange(CV3Archive& archive, uint32_t version) override;

    void Reverse();

    std::vector<CV3ColorStop> steps;
};

// The stops of a record, behind their number.
void exchangeStops(CV3Archive& archive, std::vector<CV3ColorStop>& stops);
