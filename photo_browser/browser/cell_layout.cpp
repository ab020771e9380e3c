/*
 * Computes the sizes of thumbnail cells and draws their frames in two styles. CreateCellLayout
 * picks a style, whose constructor takes the size of stored previews once and keeps it as fixed
 * metrics. After that, a layout depends only on the cell rectangle that it is given, so the same
 * object serves all cells. The insets of the picture add up to the margins that the constructor
 * passes on, so margins and insets must be changed together. DrawPreview is separate and fits an
 * image into a given rectangle.
 */
#include "photo_browser/browser/cell_layout.h"

#include "imaging/core/images.h"
#include "imaging/effects/painting.h"
#include "interface/geometry.h"
#include "interface/lines_and_frames.h"
#include "photo_browser/base/app_context.h"
#include "photo_browser/base/skin.h"
#include "platform/classes/device_contexts.h"
#include "platform/geometry/plane.h"
#include "platform/graphics/scale.h"

namespace {

// The margin is the sum of both insets, scaled by px, while the spacing stays in plain pixels. For
// example, a preview of 160 x 120 with margins 5 and 25 gives a cell of 165 x 145 with names, if
// px changes nothing.
CellMetrics metricsAround(int margin, int marginWithNames, int spacing, bool names) {
    const SIZE preview = GetThumbnailCacheInfo();
    return {preview.cx + px(margin), preview.cy + px(names ? marginWithNames : margin), spacing, names};
}

// Draws only the picture on the window's background.
class FlatLayout : public CellLayout {
public:
    explicit FlatLayout(bool names)
        : CellLayout(metricsAround(5, 25, 1, names)) {}

    RECT GetLabelRect(const RECT& cell) const override {
        if (!metrics.hasNames) return {};
        return {cell.left + px(2), cell.bottom - px(22), cell.right - px(3), cell.bottom - px(2)};
    }
    RECT GetPictureRect(const RECT& cell) const override {
        // 2 + 3 is the margin 5 of the constructor, and with names 2 + 23 is its 25.
        return {cell.left + px(2), cell.top + px(2), cell.right - px(3), cell.bottom - px(metrics.hasNames ? 23 : 3)};
    }
    void DrawFrame(HDC dc, const RECT& cell, bool selected) const override {
        // Fills two pixels past the cell, so the gap beside it gets the background, too. A cell
        // from 0 to 100 is filled up to 101.
        FillSolidRect(dc, cell.left, cell.top, cell.right + 2, cell.bottom + 2, GetSysColor(COLOR_WINDOW));
        if (!selected) return;
        // Outlines of one pixel, each one further inside, make up a frame that grows with the
        // scale.
        for (int line = 0; line < px(2); ++line)
            DrawRectOutline(dc, cell.left + line, cell.top + line, cell.right - line, cell.bottom - line, PS_SOLID, 1,
                            GetSysColor(COLOR_HIGHLIGHT));
    }
    COLORREF GetTextColor() const override { return GetSysColor(COLOR_WINDOWTEXT); }
};

// Draws a small frame around each picture.
class MountedLayout : public CellLayout {
public:
    explicit MountedLayout(bool names)
        : CellLayout(metricsAround(12, 29, 2, names)) {}

    RECT GetLabelRect(const RECT& cell) const override {
        if (!metrics.hasNames) return {};
        return {cell.left + px(5), cell.bottom - px(22), cell.right - px(5), cell.bottom - px(2)};
    }
    RECT GetPictureRect(const RECT& cell) const override {
        return {cell.left + px(6), cell.top + px(6), cell.right - px(6), cell.bottom - px(metrics.hasNames ? 23 : 6)};
    }
    void DrawFrame(HDC dc, const RECT& cell, bool selected) const override {
        const SavedState saved(dc);
        // The state is saved first, since this narrows the clipping of the caller's device
        // context.
        IntersectClipRect(dc, cell.left, cell.top, cell.right, cell.bottom);
        const COLORREF face = GetSysColor(COLOR_3DFACE), highlight = GetSysColor(COLOR_HIGHLIGHT);
        const COLORREF edge = AdjustColor(face, -70);
        if (selected)
            FillDiagonalGradient(dc, cell.left, cell.top, cell.right, cell.bottom, highlight,
                                 AdjustColor(highlight, 150));
        else
            FillDiagonalGradient(dc, cell.left, cell.top, cell.right, cell.bottom, AdjustColor(face, -45),
                                 AdjustColor(face, 35));
        DrawRectOutline(dc, cell.left, cell.top, cell.right, cell.bottom, PS_SOLID, 1, edge);
        drawBevel(dc, cell, AdjustColor(face, 15), AdjustColor(face, -35));

        const RECT picture = GetPictureRect(cell);
        // One pixel larger than the picture on each side, so that the edge doesn't cover the
        // picture.
        const RECT mount = grown(picture, 1);
        FillSolidRect(dc, mount.left, mount.top, mount.right, mount.bottom, face);
        DrawRectOutline(dc, mount.left, mount.top, mount.right, mount.bottom, PS_SOLID, 1, edge);
    }
    COLORREF GetTextColor() const override { return GetSysColor(COLOR_BTNTEXT); }

private:
    static void drawBevel(HDC dc, const RECT& cell, COLORREF light, COLORREF dark) {
        // Right and bottom are exclusive, so the bevel lies just inside the outline: for a cell
        // from 0 to 100, the outline is at 0 and 99, the bevel at 1 and 98.
        const int left = cell.left + 1, top = cell.top + 1, right = cell.right - 2, bottom = cell.bottom - 2;
        DrawSolidLine(dc, left, bottom, left, top, light);
        DrawSolidLine(dc, left, top, right, top, light);
        DrawSolidLine(dc, right, top, right, bottom, dark);
        DrawSolidLine(dc, right, bottom, left, bottom, dark);
    }
};

} // namespace

std::unique_ptr<CellLayout> CreateCellLayout(int style, bool names) {
    switch (style) {
    case FlatCells: return std::make_unique<FlatLayout>(names);
    case MountedCells: return std::make_unique<MountedLayout>(names);
    default: return nullptr;
    }
}

// The rectangle is passed by value, because it is changed here to the fitted size.
void DrawPreview(HDC dc, RECT place, HIMAGE preview) {
    FitSizeInRect(place, KBLWidth(preview), KBLHeight(preview));
    paintImage(dc, preview, place);
}
