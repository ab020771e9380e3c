/*
 * Arranges panes in rows that stand side by side from left to right, with the panes of a row
 * stacked from top to bottom. Widths of rows and heights of panes are copied into DockLengths,
 * changed there and written back, so both directions share the same arithmetic. Relayout stores
 * the size that the searches and findRoom rely on, so it must run before them. The layout holds
 * plain pointers and doesn't own the panes; a pane has to be removed before it is destroyed.
 */
#include "photo_browser/docking/dock_layout.h"

#include <algorithm>

#include "photo_browser/docking/dock_lengths.h"
#include "platform/graphics/scale.h"

namespace {
constexpr int minimumLength = 200;
constexpr int splitterReach = 3; // distance from a boundary within which the splitter can be dragged
constexpr int rowEdge = 30;      // a pane dropped within this distance from a row's side gets its own row

// All panes of a row share its width, so a single pane of fixed width fixes the whole row.
bool isFixed(const DockLayout::Row& row) { return std::ranges::any_of(row.panes, &DockPane::fixedWidth); }

DockLengths widthsOf(const std::vector<DockLayout::Row>& rows) {
    DockLengths widths;
    for (const DockLayout::Row& row : rows)
        widths.push_back({row.width, GetMinPaneLength(), isFixed(row)});
    return widths;
}

DockLengths heightsOf(const DockLayout::Row& row) {
    DockLengths heights;
    for (const DockPane* pane : row.panes)
        heights.push_back({int(pane->size.cy), GetMinPaneLength()});
    return heights;
}

void setHeights(const DockLayout::Row& row, const DockLengths& heights) {
    // Also gives each pane the row's width, so row.width must be up to date before this is called.
    for (size_t i = 0; i < row.panes.size(); ++i)
        row.panes[i]->size = {row.width, heights[i].length};
}

int offsetOf(const DockLengths& lengths, size_t index) {
    // Adds up the lengths before index; an index equal to the size gives the end of the whole
    // line.
    return sumOf({lengths.begin(), lengths.begin() + ptrdiff_t(index)});
}

// Returns the index of the boundary near that offset. The ends of the line don't count.
std::optional<int> boundaryNear(const DockLengths& lengths, int offset) {
    int end = 0;
    // Leaves out the last element, whose end is the edge of the window. Lengths of 300, 500 and
    // 200 have boundaries at 300 and 800, but none at 1000.
    for (size_t i = 0; i + 1 < lengths.size(); ++i) {
        end += lengths[i].length;
        if (std::abs(offset - end) < px(splitterReach)) return int(i);
    }
    return {};
}

// A negative index or one beyond the end means "at the end": with a count of 3, both -1 and 7
// become 3.
size_t indexAt(int index, size_t count) { return index < 0 || size_t(index) > count ? count : size_t(index); }
} // namespace

int GetMinPaneLength() { return px(minimumLength); }

// ---- content --------------------------------------------------------------------------------------------------------

std::vector<DockPane*> DockLayout::GetPanes() const {
    std::vector<DockPane*> all;
    for (const Row& row : rows)
        all.insert(all.end(), row.panes.begin(), row.panes.end());
    return all;
}

// Adds the rows' least widths and takes the tallest stack. At a scale of 1, a fixed row of width
// 260 with three panes beside a free row with one pane needs 260 + 200 = 460 by 3 * 200 = 600.
SIZE DockLayout::GetMinSize() const {
    SIZE least{0, GetMinPaneLength()};
    for (const Row& row : rows) {
        // A single row must be able to shrink with the window.
        least.cx += isFixed(row) && rows.size() > 1 ? row.width : GetMinPaneLength();
        least.cy = std::max<LONG>(least.cy, GetMinPaneLength() * int(row.panes.size()));
    }
    return {std::max<LONG>(least.cx, GetMinPaneLength()), least.cy};
}

std::optional<DockPlace> DockLayout::Find(const DockPane& pane) const {
    for (size_t i = 0; i < rows.size(); ++i) {
        const auto found = std::ranges::find(rows[i].panes, &pane);
        if (found != rows[i].panes.end()) return DockPlace{int(i), int(found - rows[i].panes.begin())};
    }
    return {};
}

RECT DockLayout::GetPlace(const DockPane& pane) const {
    const auto place = Find(pane);
    // A pane that isn't docked gets an empty rectangle.
    if (!place) return {};
    const int x = offsetOf(widthsOf(rows), size_t(place->row));
    const int y = offsetOf(heightsOf(rows[size_t(place->row)]), size_t(place->position));
    return {x, y, x + pane.size.cx, y + pane.size.cy};
}

// ---- sizes ----------------------------------------------------------------------------------------------------------

void DockLayout::Relayout(SIZE newSize) {
    size = newSize;
    DockLengths widths = widthsOf(rows);
    // A single row has no neighbour to take up the difference, so it must follow the window's
    // width even if its pane is fixed.
    if (rows.size() == 1) widths[0].fixed = false;
    fitLengths(widths, size.cx);
    for (size_t i = 0; i < rows.size(); ++i) {
        // Set before setHeights, which copies the width into the panes.
        rows[i].width = widths[i].length;
        DockLengths heights = heightsOf(rows[i]);
        fitLengths(heights, size.cy);
        setHeights(rows[i], heights);
    }
}

std::optional<DockLayout::Splitter> DockLayout::FindSplitter(POINT point) const {
    if (!RECT{0, 0, size.cx, size.cy}.contains(point)) return {};
    const DockLengths widths = widthsOf(rows);
    // Boundaries between rows are tested first, so they win where a boundary between panes meets
    // them. The row atEnd marks such a splitter; GetLengthBefore and MoveSplitter tell the two
    // kinds apart by it.
    if (const auto index = boundaryNear(widths, point.x)) return Splitter{DockPlace::atEnd, *index};
    int right = 0;
    for (size_t i = 0; i < rows.size(); ++i) {
        right += rows[i].width;
        // Skips the rows that end left of the point. Only the row under it is searched for a
        // boundary between panes.
        if (point.x >= right) continue;
        const auto index = boundaryNear(heightsOf(rows[i]), point.y);
        return index ? std::optional(Splitter{int(i), *index}) : std::nullopt;
    }
    return {};
}

int DockLayout::GetLengthBefore(const Splitter& splitter) const {
    const auto index = size_t(splitter.index);
    return splitter.row == DockPlace::atEnd ? rows[index].width : int(rows[size_t(splitter.row)].panes[index]->size.cy);
}

void DockLayout::MoveSplitter(const Splitter& splitter, int lengthBefore) {
    const bool betweenRows = splitter.row == DockPlace::atEnd;
    DockLengths lengths = betweenRows ? widthsOf(rows) : heightsOf(rows[size_t(splitter.row)]);
    DockLength &first = lengths[size_t(splitter.index)], &second = lengths[size_t(splitter.index) + 1];
    // The sum stays the same, so only the two neighbours change. With 300 and 500 and minimums of
    // 200, a request for 700 gives 600 and 200, and one for 50 gives 200 and 600. If both together
    // are only 350, the first keeps its 200 and the second gets 150.
    const int both = first.length + second.length;
    first.length = std::max(std::min(lengthBefore, both - second.minimum), std::min(first.minimum, both));
    second.length = both - first.length;
    if (!betweenRows) return setHeights(rows[size_t(splitter.row)], lengths);
    // The heights don't change here, but setHeights has to run so that the panes take over the new
    // widths of their rows.
    for (size_t i = 0; i < rows.size(); ++i) {
        rows[i].width = lengths[i].length;
        setHeights(rows[i], heightsOf(rows[i]));
    }
}

// ---- docking --------------------------------------------------------------------------------------------------------

// The position of a new pane and the remaining lengths of the others.
struct DockLayout::Room {
    size_t row = 0, position = 0;
    bool ownRow = false;
    DockLengths others;
    int length = 0;
    RECT rect;
};

// Works out where a pane would go without changing the layout. FindDropTarget shows this result
// while dragging and Insert applies it, so the preview and the final place agree.
std::optional<DockLayout::Room> DockLayout::findRoom(const DockPane& pane, DockPlace place) const {
    Room room;
    // In an empty layout there is no row to join, so the pane gets its own whatever was asked for.
    room.ownRow = place.position == DockPlace::ownRow || rows.empty();
    room.row = indexAt(place.row, rows.size());
    if (!room.ownRow) {
        // An index at the end would mean a new row; for a pane that joins a row it means the last
        // one.
        room.row = std::min(room.row, rows.size() - 1);
        room.position = indexAt(place.position, rows[room.row].panes.size());
    }
    room.others = room.ownRow ? widthsOf(rows) : heightsOf(rows[room.row]);
    const int total = room.ownRow ? size.cx : size.cy;
    const int wish = std::max<int>(room.ownRow ? pane.size.cx : pane.size.cy, GetMinPaneLength());
    // The first pane takes everything. Otherwise the pane gets the size it wishes, raised to the
    // minimum and limited to what the others can give up.
    room.length = room.others.empty() ? total : std::min(wish, availableLength(room.others, total));
    if (!room.others.empty()) {
        if (room.length < GetMinPaneLength()) return {};
        if (room.others.size() == 1) room.others[0].fixed = false;
        // Shortens the others in place. The pane is refused unless the whole length could be taken
        // from them.
        if (takePixels(room.others, room.length) != 0) return {};
    }
    // Computed after the others were shortened, so the rectangle is where the pane will really
    // stand.
    const int offset = offsetOf(room.others, room.ownRow ? room.row : room.position);
    const int left = room.ownRow ? 0 : offsetOf(widthsOf(rows), room.row);
    room.rect = room.ownRow ? RECT{offset, 0, offset + room.length, size.cy}
                            : RECT{left, offset, left + rows[room.row].width, offset + room.length};
    return room;
}

bool DockLayout::Insert(DockPane& pane, DockPlace place) {
    const auto room = findRoom(pane, place);
    // Refusal comes before any change, so neither the layout nor the size of the pane is touched.
    if (!room) return false;
    pane.size = {room->rect.width(), room->rect.height()};
    if (!room->ownRow) {
        Row& row = rows[room->row];
        // Must precede the insertion: room->others has one entry for each pane already there, and
        // a new pane among them would shift the indices and exceed its length. The same holds for
        // the rows below.
        setHeights(row, room->others);
        row.panes.insert(row.panes.begin() + ptrdiff_t(room->position), &pane);
        return true;
    }
    for (size_t i = 0; i < rows.size(); ++i) {
        rows[i].width = room->others[i].length;
        setHeights(rows[i], heightsOf(rows[i]));
    }
    rows.insert(rows.begin() + ptrdiff_t(room->row), Row{room->length, {&pane}});
    return true;
}

// Returns true only if the pane's row disappeared with it. False can mean that other panes remain
// in the row or that the pane wasn't docked.
bool DockLayout::Remove(DockPane& pane) {
    const auto place = Find(pane);
    if (!place) return false;
    std::vector<DockPane*>& panes = rows[size_t(place->row)].panes;
    panes.erase(panes.begin() + place->position);
    // Kept in a variable because panes refers into the row, which the next line may erase.
    const bool wasLast = panes.empty();
    if (wasLast) rows.erase(rows.begin() + place->row);
    // Distributes the freed space among the panes that remain.
    Relayout(size);
    return wasLast;
}

// Adds the row as it is, without fitting it in; the sizes match the window only after the next
// Relayout.
void DockLayout::Append(Row row) { rows.push_back(std::move(row)); }

std::optional<DockLayout::DropTarget> DockLayout::FindDropTarget(POINT point, const DockPane& pane) const {
    if (!RECT{0, 0, size.cx, size.cy}.contains(point)) return {};
    const auto targetAt = [&](DockPlace place) -> std::optional<DropTarget> {
        const auto room = findRoom(pane, place);
        return room ? std::optional(DropTarget{place, room->rect}) : std::nullopt;
    };
    int left = 0;
    // The step adds the width of the row just passed and then moves on, so left is the left edge
    // of row i, also after a continue.
    for (size_t i = 0; i < rows.size(); left += rows[i++].width) {
        const int x = point.x - left, width = rows[i].width;
        if (x >= width) continue;
        // In the middle of a row the pane joins that row. If there is no room in it, the code goes
        // on and tries a row of its own beside it.
        if (x >= px(rowEdge) && x < width - px(rowEdge)) {
            int top = 0, position = 0;
            for (const DockPane* other : rows[i].panes) {
                // Counts the panes whose middle lies at or above the point. With two panes of
                // height 300, y = 100 gives position 0, y = 200 gives 1 and y = 500 gives 2.
                if (point.y < top + other->size.cy / 2) break;
                top += other->size.cy;
                ++position;
            }
            if (const auto target = targetAt({int(i), position})) return target;
        }
        // The left half puts the new row before row i, the right half after it: in a row of width
        // 400, x = 10 gives i and x = 390 gives i + 1.
        return targetAt({int(i) + (x >= width / 2), DockPlace::ownRow});
    }
    // Reached if there are no rows or if the point lies to the right of the last one.
    return targetAt({});
}
