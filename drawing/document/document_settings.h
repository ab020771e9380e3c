// Settings of a whole document: unit, paper, page, margins, grid, and what is visible. Files contain these structures
// as they are. Lengths are in document units, 25400 per inch.
#pragma once

#include <string>

#include "common/drawing/colors.h"
#include "drawing/services/class_ids.h"
#include "platform/geometry/plane.h"

struct tagVNXGRIDSETTINGS {
    enum Flags : uint32_t { dots = 1, lines = 2, snap = 4, visible = 8 };
    uint32_t flags = dots | snap;
    int32_t stepX = 10000, stepY = 10000;
    int32_t dotMultiplier = 1, lineMultiplier = 1;
};

struct tagVNXDOCSETTINGS {
    enum Flags : uint32_t {
        geometryVisible = 0x1,
        geometryPrintable = 0x2,
        displayVisible = 0x4,
        displayPrintable = 0x8,
        guidelinesVisible = 0x10,
        guidelinesLocked = 0x20,
        guidelinesSnap = 0x40,
        masterGuidelinesVisible = 0x80,
        masterGuidelinesLocked = 0x100,
        masterGuidelinesSnap = 0x200,
        masterVisible = 0x400,
        masterPrintable = 0x800,
    };
    uint32_t size = 144;
    uint32_t flags =
        geometryVisible | guidelinesVisible | guidelinesSnap | masterGuidelinesSnap | masterVisible | masterPrintable;
    uint32_t displayElements = 0x3FF; // the lowest five bits: shown page marks
    CLSID unit = CLSID_VnxMillimetre;
    tagCOLORDATALITE paper = {0, 0xFFFFFF, 0};
    SIZE page = {210000, 297000};
    RECT margins = {5000, 5000, -5000, -5000}; // offsets from the same edge of the page
    POINT origin;                              // relative to the page's corner
    int32_t snapRange = 10;                    // snapping distance of guidelines, in pixels of the view
    tagVNXGRIDSETTINGS grid;
    int32_t activeLayer = -1;
    // Computed from the page size and the origin.
    RECT desktop = {0, 0, 4242640, 3000000};
    RECT pageRect = {2016320, 1351500, 2226320, 1648500}; // the page, centred on the desktop
    POINT absoluteOrigin = {2016320, 1351500};
    int32_t unitsPerInch = 25400;

    RECT innerPage() const { // the page without its margins
        const POINT first = moved({pageRect.left, pageRect.top}, {margins.left, margins.top});
        const POINT last = moved({pageRect.right, pageRect.bottom}, {margins.right, margins.bottom});
        return {first.x, first.y, last.x, last.y};
    }
};
static_assert(sizeof(tagVNXDOCSETTINGS) == 144 && offsetof(tagVNXDOCSETTINGS, grid) == 76);

struct CSheetUnit {
    int32_t unitsPerInch = 25400;
    int32_t reserved = 0;
    SIZE desktop;
    RECT page; // in desktop coordinates
};

struct CUserUnit { // the unit in which lengths are displayed
    int32_t kind = 1;
    std::string name, abbreviation;
};
