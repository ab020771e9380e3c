// Position, rotation and transparency, for the steps that put a text or another picture on top of each picture.
#pragma once

#include "KPX5Res_conversion_steps_ids.h"
#include "photo_browser/filters/picture_filter.h"

struct Placement {
    int place, turn, moveRight, moveDown, transparency; // ids of the controls

    // The prefix of the names in the settings.
    std::vector<FilterValue> values(const std::string& prefix) const {
        using namespace KPX5Res_ids;
        constexpr int farthest = 10000;
        return {FilterValue::place(place, prefix + "Position"),
                FilterValue::choice(turn, prefix + "Rotation", 0, {NotTurned, TurnedRight, TurnedOver, TurnedLeft}),
                FilterValue::number(moveRight, prefix + "OffsetX", 0, -farthest, farthest),
                FilterValue::number(moveDown, prefix + "OffsetY", 0, -farthest, farthest),
                FilterValue::number(transparency, prefix + "Transparency", 0, 0, 100, "%.0f%%")};
    }
    unsigned position(const FilterValues& values) const { return unsigned(placeCodes.at(size_t(values[place]))); }
};
