// Test pages for drivers, and a function that writes them.
#pragma once

#include "graphic_filters/driver_support/device_driver.h"
#include "graphic_filters/framework/output_file.h"

inline const Points triangle{{0, 0}, {100, 0}, {0, 100}};
inline const Operation solid{Element::InteriorStyle, Interior::Solid}, visible{Element::EdgeVisibility, 1};
inline Operation polygon(const Points& points) { return {Element::Polygon, points}; }

struct Written {
    int result = 0;
    // what the output holds at the end, even after a failure
    std::string text;
};

// Each page has 1000 x 1000 units. Stops at the first operation that fails.
inline Written writePages(DeviceDriver& driver, const OpenRecord& file,
                          const std::vector<std::vector<Operation>>& pages, const ViewportUnit& unit,
                          const Names& fonts = {"Swiss:Helvetica"}) {
    int result = driver.open(file);
    const auto perform = [&](const Operation& operation) {
        // `result` keeps the first failure, including that of open(). The loops below still run to
        // their end, but the driver gets no further operation.
        if (!result) result = driver.perform(operation);
    };
    const Points extent{{0, 0}, {1000, 1000}};
    perform({Element::BeginMetafile});
    perform({Element::FontList, fonts});
    for (const auto& operations : pages) {
        perform({Element::BeginPicture, "Page"});
        perform({Element::ColorSelectionMode, 1});
        // Box, unit and viewport come before the body, so the driver has them when the first
        // drawing operation arrives.
        perform({Element::VdcExtent, extent});
        perform({Element::ViewportMode, unit});
        perform({Element::DeviceViewport, extent});
        perform({Element::BeginPictureBody});
        for (const Operation& operation : operations)
            perform(operation);
        perform({Element::EndPicture});
    }
    perform({Element::EndMetafile});
    // After a failure the driver isn't closed here. Otherwise the result of close() becomes that
    // of the whole run.
    if (!result) result = driver.close();
    return {result, {file.output.memory().begin(), file.output.memory().end()}};
}

inline size_t countOf(const std::string& text, std::string_view part) {
    size_t count = 0;
    // Continues one character after the last match, so overlapping ones count too: "aa" is found
    // twice in "aaa".
    for (size_t at = text.find(part); at != text.npos; at = text.find(part, at + 1))
        ++count;
    return count;
}
