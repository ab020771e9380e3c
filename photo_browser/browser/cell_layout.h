// The layout and frame of thumbnail cells. Right and bottom edges of rectangles are exclusive.
#pragma once

#include <memory>

#include "platform/graphics/gdi.h"

struct CellMetrics {
    int width = 0, height = 0;
    int spacing = 0; // distance between cells
    bool hasNames = false;
};

class CellLayout {
public:
    explicit CellLayout(const CellMetrics& metrics)
        : metrics(metrics) {}
    virtual ~CellLayout() = default;

    const CellMetrics metrics;
    virtual RECT GetLabelRect(const RECT& cell) const = 0; // empty if names aren't shown
    virtual RECT GetPictureRect(const RECT& cell) const = 0;
    virtual void DrawFrame(HDC dc, const RECT& cell, bool selected) const = 0;
    virtual COLORREF GetTextColor() const = 0; // for names of unselected items
};

enum CellStyle : int { MountedCells = 0, FlatCells = 1 };

// Creates a layout for the size of the stored previews. Returns null if the style is unknown.
std::unique_ptr<CellLayout> CreateCellLayout(int style, bool names);

// Draws the preview in the middle of the rectangle, reduced if it is too large.
void DrawPreview(HDC dc, RECT place, HIMAGE preview);
