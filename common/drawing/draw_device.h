// Describes the device that a page or shape is drawn for. The record is passed along with every drawing operation:
//     DrawDevice{.output = DrawDevice::inBitmap, .quality = DrawDevice::smooth}
#pragma once

#include <cstdint>

namespace ColorPlate { // for printing colour separations; a single plate is drawn in grey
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
        widePens = 0x100,     // combined with one of the values above: the device draws wide lines itself
        textAsCurves = 0x200, // letters are drawn as outlines, even if the device supports text
        exactCurves = 0x800,
        // For metafiles that office programs read. Dashed lines become separate lines, since these programs draw custom
        // dashes as solid lines. Translucent objects become opaque pictures that include everything below them, since
        // these programs read premultiplied colours as plain ones.
        forOfficePrograms = 0x1000,
    };
    enum Quality : int32_t {
        onlyOutlines = 1,
        draft = 2,  // hairlines, few colours
        coarse = 3, // a few more colours
        normal = 4, // the same as 5
        smooth = 6, // with antialiased edges
    };
    int32_t output = onScreen;
    int32_t plate = ColorPlate::all;
    int32_t quality = normal;
    // Low word: how many times finer than displayed the page is drawn. With the quality `smooth` it is then reduced
    // automatically, and 0 means the default. With other qualities, the caller must reduce the result.
    int32_t finer = 0;

    // For paper: the maximum resolution of pictures in dots per inch, 0 for unlimited, and how finer pictures are
    // reduced (an interpolation of IPLResize).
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
