// How callers from outside ask for pages on paper: eight words, some of which are answers.
#pragma once

#include "common/drawing/draw_device.h"
#include "v3_engine/painting/page_printer.h"

struct V3PrintSettings {
    enum Flags : uint32_t {
        plates = 0x1, // a sheet for each of those that follow
        cyan = 0x2,
        magenta = 0x4,
        yellow = 0x8,
        black = 0x10,
        onlySelected = 0x20,
        fitted = 0x40,
        centered = 0x80,
        texts = 0x100, // name, number and date
        frame = 0x200,
        marks = 0x400, // registration marks, crop marks, colour bars
        poster = 0x800,
        oneSheet = 0x1000,       // of a poster: at column and row
        partOfAnother = 0x2000,  // the caller starts and ends the printer's job
        onlyMeasure = 0x10000,   // nothing is printed. With one of the two that follow:
        countPasses = 0x20000,   // column becomes how often the first page's objects are painted
        countSheets = 0x40000,   // column and row become those of a poster
        cutAtCrosses = 0x100000, // of a poster, otherwise at corners
    };
    uint32_t flags = 0;
    float scale = 100; // percent
    uint32_t copies = 1, firstPage = 1, lastPage = 1;
    int32_t column = 0, row = 0;
    uint32_t resolution = 0; // dots per inch of what has to be mixed in pixels; 0: as usual
};
static_assert(sizeof(V3PrintSettings) == 32);

HRESULT V3PrintDocument(const CV3DocData& document, HDC printer, const DrawDevice& device, V3PrintSettings& settings,
                        const std::string& name, const std::function<bool(double done)>& progress = {});
