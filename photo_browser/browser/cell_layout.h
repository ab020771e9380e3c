// How a thumbnail cell is divided and framed. Whoever gets one owns it. Right and bottom edges lie just outside.
#pragma once

#include <memory>

#include "platform/graphics/gdi.h"

struct CellMetrics {
    int width = 0, height = 0;
    int spacing = 0; // between cells
    bool hasNames = false;
};

class CellLayout {
public:
    explicit CellLayout(const CellMetrics& metrics)
        : metrics(metrics) {}
    virtual ~CellLayout() = default;

    const CellMetrics metrics;
    virtual RECT GetLabelRect(const RECT& cell) const = 0; // empty without names
    virtual RECT GetPictureRect(const RECT& cell) const = 0;
    virtual void DrawFrame(HDC dc, const RECT& cell, bool selected) const = 0;
    virtual COLORREF GetTextColor() const = 0; // of names that aren't selected
};

enum CellStyle : int { MountedCells = 0, FlatCells = 1 };

// For previews of the size that the cache keeps. Null for an unknown style.
std::unique_ptr<CellLayout> CreateCellLayout(int style, bool names);

// In the middle of the place, reduced when it is too large.
void DrawPreview(HDC dc, RECT place, HIMAGE preview);
