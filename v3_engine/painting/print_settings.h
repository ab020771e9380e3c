// The settings with which other programs print pages: a record of eight words, some of which return results.
#pragma once

#include "common/drawing/draw_device.h"
#include "v3_engine/painting/page_printer.h"

struct V3PrintSettings {
    enum Flags : uint32_t {
        plates = 0x1, // prints a sheet for each of the plates below
        cyan = 0x2,
        magenta = 0x4,
        yellow = 0x8,
        black = 0x10,
        onlySelected = 0x20,
        fitted = 0x40,
        centered = 0x80,
        texts = 0x100, // page information: name, number and date
        frame = 0x200,
        marks = 0x400, // registration marks, crop marks, colour bars
        poster = 0x800,
        oneSheet = 0x1000,       // prints only the sheet at `column` and `row` of a poster
        partOfAnother = 0x2000,  // the caller starts and ends the print job
        onlyMeasure = 0x10000,   // only measures, together with one of the next two flags:
        countPasses = 0x20000,   // `column` returns how many times the objects of the first page are painted
        countSheets = 0x40000,   // `column` and `row` return the number of sheets of a poster
        cutAtCrosses = 0x100000, // for posters; without it the cut marks are at the corners
    };
    uint32_t flags = 0;
    float scale = 100; // percent
    uint32_t copies = 1, firstPage = 1, lastPage = 1;
    int32_t column = 0, row = 0;
    uint32_t resolution = 0; // dots per inch of parts that must be painted as pixels; 0: the default
};
static_assert(sizeof(V3PrintSettings) == 32);

HRESULT V3PrintDocument(const CV3DocData& document, HDC printer, const DrawDevice& device, V3PrintSettings& settings,
                        const std::string& name, const std::function<bool(double done)>& progress = {});
