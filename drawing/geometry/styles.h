// The fields of pen and fill styles that geometry reads.
#pragma once

#include <cstdint>

struct tagFMEGAPPLINE;

struct tagVNXPENSTYLEDATA {
    enum Join : int32_t { miter, round, bevel };
    int32_t join = miter;
    int32_t cap = 0;        // flat, square, round, round only where the pen is wide
    int32_t miterLimit = 0; // how many widths a corner may reach out; 0 counts as 1
    int32_t width = 0;      // in document units; 0 counts as 100
};

struct tagPenStylePack {
    const tagVNXPENSTYLEDATA* pen = nullptr;
    const tagFMEGAPPLINE* startArrow = nullptr; // in units of the pen width, may be null
    float startInset = 0;
    const tagFMEGAPPLINE* endArrow = nullptr;
    float endInset = 0;
};

struct tagVNXFILLSTYLEDATA {
    int32_t size = 0;
    int32_t kind = 0;
    int32_t other[3] = {};
    float centerX = 0, centerY = 0; // of a gradient, as fractions of the filled rectangle
    int32_t more[2] = {};
};
static_assert(sizeof(tagVNXFILLSTYLEDATA) == 36);
