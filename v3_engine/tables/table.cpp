/*
 * Keeps the frame and the grid of a table in step while it is edited, loaded or moved to another
 * document. Edits build a State, which holds both, and end in setState(), the one place that files
 * the undo step and replaces them. SetGrid() fits the frame to the new grid, while SetCorners()
 * first grows the grid with the frame.
 */
#include "v3_engine/tables/table.h"

#include <algorithm>

#include "platform/base/numbers.h"
#include "v3_engine/base/archive.h"
#include "v3_engine/document/document_data.h"

namespace {
const PersistentClass<CV3Table> tables("table");

Frame cornersOf(const RECT& frame) {
    return {POINT{frame.left, frame.top},
            {frame.right, frame.top},
            {frame.right, frame.bottom},
            {frame.left, frame.bottom}};
}
} // namespace

void CV3Table::Exchange(CV3Archive& archive, uint32_t version) {
    CV3UprightBox::Exchange(archive, version);
    bool hasGrid = !grid.IsEmpty();
    archive.Flag(hasGrid);
    // Emptied first, so that an object stored without a grid doesn't keep an earlier one.
    if (archive.IsLoading()) grid = {};
    if (hasGrid) grid.Exchange(archive, version, GetDocument() ? GetDocument()->GetTextStyles() : nullptr);
    // A partly read grid could have fewer cells than its columns and rows call for, and GetCell()
    // doesn't check.
    if (archive.IsLoading() && archive.Failed()) grid = {};
}

void CV3Table::SetDocument(CV3DocData* to) {
    CV3UprightBox::SetDocument(to);
    if (to) grid.MoveStyles(to->GetTextStyles());
}

// Needs a document, as do BuildGrid() and Draw() of a table with cells.
CV3TextStyleUse CV3Table::ShareStyle(const CV3TextStyle& style) const {
    return addTextStyle(GetDocument()->GetTextStyles(), style);
}

void CV3Table::BuildGrid(size_t columns, size_t rows, const CV3Place* undo) {
    const RECT frame = GetFrame();
    CV3TableGrid built(columns, rows, {frame.right - frame.left, frame.bottom - frame.top});
    built.style = ShareStyle(GetDocument()->GetNewTextStyle());
    setState({frame, std::move(built)}, undo);
}

void CV3Table::SetGrid(CV3TableGrid to, const CV3Place* undo) {
    State state{GetFrame(), std::move(to)};
    fitFrame(state);
    setState(state, undo);
}

// Adapts the frame if the size of the grid has changed.
void CV3Table::fitFrame(State& state) const {
    // Compares with the grid still in place, so this has to run before setState() replaces it.
    const SIZE size = state.grid.GetSize(), before = grid.GetSize();
    if (size.cx != before.cx) state.frame.right = cut(double(state.frame.left) + size.cx);
    if (size.cy != before.cy) state.frame.bottom = cut(double(state.frame.top) + size.cy);
}

void CV3Table::setState(const State& to, const CV3Place* undo) {
    // Has to come before the assignment below, since it copies the old state. Undoing calls
    // setState() with a place of its own, which files the step for redoing.
    FileUndo(undo, [this] {
        return [old = State{GetFrame(), grid}](CV3Object& o, const CV3Place& place) {
            static_cast<CV3Table&>(o).setState(old, &place);
        };
    });
    grid = to.grid;
    // Calls the base class directly, because the override would come back to setState(). The null
    // keeps the base class from filing a second undo step.
    CV3UprightBox::SetCorners(cornersOf(to.frame), nullptr);
}

void CV3Table::SetCorners(const Frame& to, const CV3Place* undo) {
    const RECT old = GetFrame();
    // The corners may arrive mirrored, so the smaller coordinate of two opposite ones becomes left
    // or top.
    State state{{std::min(to[0].x, to[2].x), std::min(to[0].y, to[2].y), std::max(to[0].x, to[2].x),
                 std::max(to[0].y, to[2].y)},
                grid};
    const SIZE grown{cut((double(state.frame.right) - state.frame.left) - (double(old.right) - old.left)),
                     cut((double(state.frame.bottom) - state.frame.top) - (double(old.bottom) - old.top))};
    if (!grid.IsEmpty() && (grown.cx != 0 || grown.cy != 0)) {
        state.grid.Grow(grown);
        // The grid may not take up all of the change. If three columns of 3000 are to fill 10000,
        // each grows by 333, and the right edge ends up 9999 from the left one.
        fitFrame(state);
    }
    setState(state, undo);
}

void CV3Table::MapRect(const RECT& from, const RECT& to, const CV3Place* undo) {
    Frame mapped = GetCorners();
    for (POINT& corner : mapped)
        corner = mapPointBetweenRects(from, to, corner);
    SetCorners(mapped, undo);
}

CV3Bounds CV3Table::CalcBounds() const {
    CV3Bounds bounds = CV3UprightBox::CalcBounds();
    if (grid.IsEmpty() || !bounds.valid) return bounds;
    // This RECT holds four widths, not coordinates, so left and top are negated to move outwards.
    const RECT borders = grid.GetOuterBorders();
    bounds.GrowTowards(-std::max<LONG>(borders.left, 1), -std::max<LONG>(borders.top, 1));
    bounds.GrowTowards(std::max<LONG>(borders.right, 1), std::max<LONG>(borders.bottom, 1));
    return bounds;
}
