// Colours at positions from 0 to 100 percent, for gradients and blends.
#pragma once

#include <span>
#include <vector>

#include "v3_engine/base/color.h"

struct CV3ColorStop {
    CV3Color color;
    int32_t position = 0; // percent
};

// Interpolates each channel between two stops. Outside of all stops it returns the colour of the nearest one. The stops
// must be in ascending order.
COLORREF colorAt(std::span<const CV3ColorStop> stops, int position);

// Inserts the stop before those at the same or a higher position.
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

// Reads or writes the stops of a record, preceded by their number.
void exchangeStops(CV3Archive& archive, std::vector<CV3ColorStop>& stops);
