// The data of pen and fill styles.
#pragma once

#include <cstring>

#include "common/drawing/colors.h"
#include "platform/base/types.h"

struct tagFMEGAPPLINE;

struct tagVNXPENSTYLEDATA {
    enum Join : int32_t { miter, round, bevel };
    int32_t join = miter;
    int32_t cap = 0;        // flat, square, round, round for wide pens only
    int32_t miterLimit = 0; // maximum length of a corner in pen widths; 0 counts as 1
    int32_t width = 0;      // in document units; 0 counts as 100
    tagCOLORDATALITE color;
    float nibAngle = 0; // radians
    float nibRatio = 1; // other values than 1 make a broad nib
    static constexpr uint32_t solid = 0xFFFFFFFF;
    uint32_t dash[2] = {solid, solid}; // the bits of the pattern; its length is in the upper six bits
};

struct tagPenStylePack {
    const tagVNXPENSTYLEDATA* pen = nullptr;
    const tagFMEGAPPLINE* startArrow = nullptr; // in pen widths; may be null
    float startInset = 0;
    const tagFMEGAPPLINE* endArrow = nullptr;
    float endInset = 0;
    // Set when drawing: the width in pixels, and whether lines are drawn as lines instead of areas.
    int32_t deviceWidth = 0;
    bool isThin = false;
};

struct tagVNXFILLSTYLEDATA {
    enum Kind : int32_t { none, solid, linear, radial, conic, cross, square, wave, bitmap };
    int32_t size = 36; // including the stops
    int32_t kind = none;
    int32_t tiled = 0;                // for bitmaps
    int32_t stops = 0, firstStop = 0; // for gradients: number and offset of the tagFILLSTOP entries
    float centerX = 0, centerY = 0;   // relative to the filled rectangle
    float angle = 0;                  // radians
    int32_t steps = 0;                // 0: the number of colours

    // For tiled bitmaps: size of a tile in document units, stored in the fields for the stops of gradients.
    int32_t tileWidth() const { return stops; }
    int32_t tileHeight() const { return firstStop; }

    bool isGradient() const { return kind >= linear && kind <= wave; }
    // For solid fills: the colour is stored in place of the stops of gradients.
    tagCOLORDATALITE color() const {
        tagCOLORDATALITE value;
        std::memcpy(static_cast<void*>(&value), reinterpret_cast<const char*>(this) + colorStart, sizeof value);
        return value;
    }
    void setColor(const tagCOLORDATALITE& value) {
        std::memcpy(reinterpret_cast<char*>(this) + colorStart, &value, sizeof value);
    }
    static constexpr size_t colorStart = 12;
};
static_assert(sizeof(tagVNXFILLSTYLEDATA) == 36);

struct tagFillStylePack {
    const tagVNXFILLSTYLEDATA* fill = nullptr;
    HIMAGE image = 0; // for bitmap fills
};

struct tagFILLSTOP {
    tagCOLORDATALITE color;
    float position = 0; // 0 to 1
};
static_assert(sizeof(tagFILLSTOP) == 16);
