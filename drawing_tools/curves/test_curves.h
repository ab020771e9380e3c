// Curves on a page, for tests of tools that draw and edit them. Points are in pixels of the page.
#pragma once

#include <cmath>

#include "drawing/document/object_record.h"
#include "drawing/geometry/path.h"
#include "drawing_tools/base/test_page.h"

inline void addCurve(const TestPage& page, const std::vector<POINT>& pixels, const std::vector<int32_t>& flags) {
    Path path;
    for (size_t i = 0; i < pixels.size(); ++i) {
        const RECT place = page.at({pixels[i].x, pixels[i].y, 0, 0});
        path.add({place.left, place.top}, flags[i]);
    }
    auto record = makeCurveRecord(*toOutline(path), ShapeStyles{.pen = thinPen}.references());
    EXPECT_EQ(ShapeImport(*page.document).add(1, record->header()), S_OK);
}

// The outline of the selected object, written like an SVG path; empty if nothing is selected.
inline std::string selectedOutline(const TestPage& page) {
    std::optional<RecordBlock> record;
    const auto object = page.selectedObject();
    if (!object || FAILED(readObject(*object, recordCurve, IVnxDrawObject::withoutStyles, record))) return "";
    const auto pixel = [&](POINT point) {
        const auto along = [](LONG value, LONG origin) {
            return std::to_string(std::lround((value - origin) / 500.0));
        };
        return along(point.x, page.page.left) + "," + along(point.y, page.page.top);
    };
    std::string text;
    PackedOutline pack(outlineIn(*record->header()));
    for (const tagMEGAPLINE& line : *pack.get()) {
        text += (text.empty() ? "M " : " M ") + pixel(line.points[0]);
        for (int i = 0; const int length = segmentLength(line, i); i += length) {
            text += length == 1 ? " L" : " C";
            for (int k = 1; k <= length; ++k)
                text += " " + pixel(line.points[i + k]);
        }
        if (line.closed) text += " Z";
    }
    return text;
}
