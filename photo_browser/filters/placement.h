// What the steps have in common that put something on top of each picture: its place, turn and transparency.
#pragma once

#include "KPX5Res_conversion_steps_ids.h"
#include "photo_browser/filters/picture_filter.h"

struct Placement {
    int place, turn, moveRight, moveDown, transparency; // their controls

    // The prefix is that of the names in the settings.
    std::vector<FilterValue> values(const std::string& prefix) const {
        using namespace KPX5Res_ids;
        constexpr int farthest = 10000, middle = 4;
        const auto number = [&](int control, const char* name, int least, int most, const char* format) {
            return FilterValue{.kind = FilterValue::Number,
                               .control = control,
                               .name = prefix + name,
                               .usual = 0,
                               .least = least,
                               .most = most,
                               .format = format,
                               .whileTyping = true};
        };
        return {{.kind = FilterValue::Place,
                 .control = place,
                 .name = prefix + "Position",
                 .usual = middle,
                 .most = 8,
                 .codes = placeCodes},
                {.kind = FilterValue::Combo,
                 .control = turn,
                 .name = prefix + "Rotation",
                 .usual = 0,
                 .most = 3,
                 .items = {NotTurned, TurnedRight, TurnedOver, TurnedLeft}},
                number(moveRight, "OffsetX", -farthest, farthest, "%.0f"),
                number(moveDown, "OffsetY", -farthest, farthest, "%.0f"),
                number(transparency, "Transparency", 0, 100, "%.0f%%")};
    }
    unsigned position(const FilterValues& values) const { return unsigned(placeCodes.at(size_t(values[place]))); }
};
