// What a document's file keeps beside pages and objects: paper, margins, grid and snapping.
#pragma once

#include <cstddef>

#include "v3_engine/base/color.h"
#include "v3_engine/document/page.h"
#include "v3_engine/geometry/measure.h"

class CV3Archive;

// The block in the file; lengths in inches.
struct CV3PageSetup {
    uint32_t unused = 0; // once an address
    COLORREF paper = 0xFFFFFF;
    uint32_t pages = 1; // of a new document, beyond the first
    uint32_t unit = 1;  // 1 to 5: millimetres, centimetres, inches, points, picas
    uint32_t marginUnit = 25400;
    uint32_t unused2 = 0;
    double width = 8.27, height = 11.69;
    double left = 1, right = 1, top = 1, bottom = 1;
    uint32_t isLandscape = 0; // the height goes across
    uint32_t unused3[3] = {};
    double originX = 0, originY = 0; // of the rulers, from the page's corner
    uint32_t snapsToGuides = 0;      // of a new document
    uint32_t unused4 = 0;
};
static_assert(sizeof(CV3PageSetup) == 112 && offsetof(CV3PageSetup, originX) == 88);

double soundInches(double inches); // damaged files and careless callers name lengths that no page has

// What callers read and change together.
struct CV3DocumentValues {
    enum Chosen : uint32_t {
        chosenPaper = 1,
        chosenUnit = 2,
        chosenSize = 4,
        chosenLandscape = 8,
        chosenMargins = 16,
        chosenOrigin = 32
    };
    COLORREF paper = 0;
    int32_t unit = 0;
    float width = 0, height = 0; // inches, like all that follow
    int32_t isLandscape = 0;
    float left = 0, right = 0, top = 0, bottom = 0; // margins
    float originX = 0, originY = 0;                 // of the rulers, from the page's corner
    bool operator==(const CV3DocumentValues&) const = default;
};
static_assert(sizeof(CV3DocumentValues) == 44);

struct CV3DocumentSettings {
    // From the first field of the file to the paper's colour, and from there to the page setup.
    void ExchangeSwitches(CV3Archive& archive, uint32_t version);
    void ExchangePaper(CV3Archive& archive, uint32_t version);

    // Puts the page into the middle of its area, which grows tenfold for a large page when it may.
    enum class Area { mayGrow, stays };
    void LayOutPage(Area area);
    void SetRulerOrigin(POINT origin);
    void SetRulerOffset(double inchesX, double inchesY); // from the page's corner

    uint32_t reserved = 0;
    bool savesPreview = true;
    bool printsVisibleOnly = true;
    bool display = false; // what it switches is the drawing library's matter
    bool snapsToObjects = true, snapsToGuides = false, snapsToGrid = true, snaps = true;
    int32_t snapDistance = 10; // pixels
    bool showsGrid = false;
    enum GridStyle : uint32_t { gridDots = 1, gridLines = 2 };
    uint32_t gridStyle = gridDots | gridLines; // isn't in the file
    bool HasGrid() const { return showsGrid && gridX >= 1 && gridY >= 1; }
    int32_t gridX = 10000, gridY = 10000;
    std::string layer; // the current one
    POINT rulerOrigin;
    CV3Color paper{0xFFFFFF};
    CV3Measure measure;
    CV3PageSetup page;
    // Of one page, in place of its own: where somebody looked at it last.
    void StorePageZoom(uint32_t number, const CV3PageArea& shown) {
        hasArea = true;
        areaPage = number;
        area = shown;
    }
    bool hasArea = false;
    uint32_t areaPage = 0;
    CV3PageArea area;
};
