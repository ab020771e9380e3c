// The colours of a gradient, from 0 to 1.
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
    void AddStop(COLORREF color, float position); // behind those with the same position
    // With a transform the colours are as a drawing pass shows them.
    void InitFromStops(std::span<const tagFILLSTOP> stops, IVnxColorTransform* colors = nullptr);
    void InitFromFill(const tagVNXFILLSTYLEDATA& fill, IVnxColorTransform* colors = nullptr);
    COLORREF GetColorAt(float position) const; // black without stops
    std::span<const Stop> stops() const { return list; }

private:
    std::vector<Stop> list; // in ascending order
};

std::span<const tagFILLSTOP> stopsOf(const tagVNXFILLSTYLEDATA& gradient);

#pragma GCC visibility pop
