// What a drawing pass is made for: the record that travels with every device, in words.
#pragma once

#include "common/drawing_interfaces.h"

struct DrawState {
    enum Output : int { onScreen = 0, onPage = 1, inBitmap = 2, onPrinter = 3, inMetafile = 4, inEnhMetafile = 5 };
    enum Flags : int { widePens = 0x100, exactCurves = 0x800 }; // devices draw wide lines themselves; and curves
    enum Quality : int {
        onlyOutlines = 1,
        draft = 2,  // hairlines, few colours
        coarse = 3, // some more colours
        normal = 4,
        smooth = 6, // edges are mixed with what lies behind them
    };
    int32_t output = onScreen;
    int32_t second = 1;
    int32_t quality = normal;
    int32_t extra = 0; // with the smooth quality, low word: how many times finer it is drawn

    DrawState() = default;
    explicit DrawState(const tagVNXDEVICERECORD& device)
        : output(device.values[0])
        , second(device.values[1])
        , quality(device.values[2])
        , extra(device.values[3]) {}
    tagVNXDEVICERECORD record() const { return {{output, second, quality, extra}}; }
    int outputKind() const { return output & 0xFF; }
    int qualityLevel() const { return quality & 0xF; }
    bool has(Flags flag) const { return output & flag; }
};
