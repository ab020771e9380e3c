// Settings in a document's file: paper, margins, grid and snapping.
#pragma once

#include <cstddef>

#include "v3_engine/base/color.h"
#include "v3_engine/document/page.h"
#include "v3_engine/geometry/measure.h"

class CV3Archive;

// Stored as it is in the file; lengths in inches.
struct CV3PageSetup {
    uint32_t unused = 0; // formerly an address
    COLORREF paper = 0xFFFFFF;
    uint32_t pages = 1; // for a new document: the number of pages besides the first
    uint32_t unit = 1;  // 1 to 5: millimetres, centimetres, inches, points, picas
    uint32_t marginUnit = 25400;
    uint32_t unused2 = 0;
    double width = 8.27, height = 11.69;
    double left = 1, right = 1, top = 1, bottom = 1;
    uint32_t isLandscape = 0; // width and height are exchanged
    uint32_t unused3[3] = {};
    double originX = 0, originY = 0; // of the rulers, relative to the page's corner
    uint32_t snapsToGuides = 0;      // for a new document
    uint32_t unused4 = 0;
};
static_assert(sizeof(CV3PageSetup) == 112 && offsetof(CV3PageSetup, originX) == 88);

double soundInches(double inches); // limits values of damaged files and callers to the longest possible page

// The settings that callers read and change in one call.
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
    float originX = 0, originY = 0;                 // of the rulers, relative to the page's corner
    bool operator==(const CV3DocumentValues&) const = default;
};
static_assert(sizeof(CV3DocumentValues) == 44);

struct CV3DocumentSettings {
    // The fields of the file up to the colour of the paper, and those from there to the page setup.
    void ExchangeSwitches(CV3Archive& archive, uint32_t version);
    void ExchangePaper(CV3Archive& archive, uint32_t version);

    // Centres the page in the area around it. With `mayGrow` that becomes ten times as large if the page doesn't fit.
    enum class Area { mayGrow, stays };
    void LayOutPage(Area area);
    void SetRulerOrigin(POINT origin);
    void SetRulerOffset(double inchesX, double inchesY); // relative to the page's corner

    uint32_t reserved = 0;
    bool savesPreview = true;
    bool printsVisibleOnly = true;
    bool display = false; // locks the guide lines when the drawing is converted
    bool snapsToObjects = true, snapsToGuides = false, snapsToGrid = true, snaps = true;
    int32_t snapDistance = 10; // pixels
    bool showsGrid = false;
    enum GridStyle : uint32_t { gridDots = 1, gridLines = 2 };
    uint32_t gridStyle = gridDots | gridLines; // not stored in the file
    bool HasGrid() const { return showsGrid && gridX >= 1 && gridY >= 1; }
    int32_t gridX = 10000, gridY = 10000;
    std::string layer; // name of the current layer
    POINT rulerOrigin;
    CV3Color paper{0xFFFFFF};
    CV3Measure measure;
    CV3PageSetup page;
    // Stores the part of one page that a view showed last, to be used instead of the page's own area.
    void StorePageZoom(uint32_t number, const CV3PageArea& shown) {
        hasArea = true;
        areaPage = number;
        area = shown;
    }
    bool hasArea = false;
    uint32_t areaPage = 0;
    CV3PageArea area;
};
