// What a page or a shape is drawn for. The record travels with every drawing pass:
//     DrawDevice{.output = DrawDevice::inBitmap, .quality = DrawDevice::smooth}
#pragma once

#include <cstdint>

namespace ColorPlate { // for printing; a single plate shows as grey
enum : int32_t { all = 1, cyan = 2, magenta = 3, yellow = 4, black = 5 };
}

struct DrawDevice {
    enum Output : int32_t {
        onScreen = 0,
        onPage = 1,
        inBitmap = 2,
        onPrinter = 3,
        inMetafile = 4,
        inEnhMetafile = 5,
        widePens = 0x100,     // together with one of them: it draws wide lines itself
        textAsCurves = 0x200, // letters become outlines also where a device keeps them
        exactCurves = 0x800,
        separateDashes = 0x1000, // as lines: office programs show pens with dashes of their own as solid ones
    };
    enum Quality : int32_t {
        onlyOutlines = 1,
        draft = 2,  // hairlines, few colours
        coarse = 3, // some more colours
        normal = 4, // as 5
        smooth = 6, // edges are mixed with what lies behind them
    };
    int32_t output = onScreen;
    int32_t plate = ColorPlate::all;
    int32_t quality = normal;
    // Low word: how many times finer than it is shown. With the smooth quality it is drawn so first, and 0 means as
    // usual; with others it is drawn on such a device, and whoever has that reduces it.
    int32_t finer = 0;

    // On paper: dots per inch that pictures get at most, 0 for all that they have, and how finer ones are reduced (an
    // interpolation of IPLResize).
    int32_t pictureResolution = 0;
    int32_t resampling = 3;

    int outputKind() const { return output & 0xFF; }
    int qualityLevel() const { return quality & 0xF; }
    bool has(Output ability) const { return output & ability; }
    DrawDevice as(Output kind) const {
        DrawDevice other = *this;
        other.output = (output & ~0xFF) | kind;
        return other;
    }
};
