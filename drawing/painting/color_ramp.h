// The colours of a gradient at positions from 0 to 1.
#pragma once

#include <span>
#include <vector>

#include "drawing/geometry/styles.h"

class IVnxColorTransform;

#pragma GCC visibility push(default)

class CPolyBuffer {
public:
    struct Stop {
        COLORREF color;
        float position;
    };
    void AddStop(COLORREF color, float position); // inserted after stops with the same position
    // With a transform the stops have the colours that this drawing pass shows.
    void InitFromStops(std::span<const tagFILLSTOP> stops, IVnxColorTransform* colors = nullptr);
    void InitFromFill(const tagVNXFILLSTYLEDATA& fill, IVnxColorTransform* colors = nullptr);
    COLORREF GetColorAt(float position) const; // black if there are no stops
    std::span<const Stop> stops() const { return list; }

private:
    std::vector<Stop> list; // in ascending order
};

std::span<const tagFILLSTOP> stopsOf(const tagVNXFILLSTYLEDATA& gradient);

#pragma GCC visibility pop
