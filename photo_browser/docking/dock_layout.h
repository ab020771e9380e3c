// The arrangement of the docked panes as numbers, without any window: rows from left to right, and in each row panes
// from top to bottom. Rows have the full height, panes the full width of their row.
#pragma once

#include <optional>
#include <vector>

#include "photo_browser/docking/gallery_kinds.h"
#include "platform/base/types.h"

struct DockPane {
    GalleryKind kind = GalleryKind::None;
    SIZE size;               // while it is docked: its place's; before: what it would like to have
    bool fixedWidth = false; // it and its row keep their width when the others grow
};

struct DockPlace {
    static constexpr int atEnd = -1, ownRow = -2;
    int row = atEnd;
    int position = ownRow; // in the row; ownRow: in a new one that comes to stand at that place
    bool operator==(const DockPlace&) const = default;
};

class DockLayout {
public:
    struct Row {
        int width = 0;
        std::vector<DockPane*> panes;
    };
    const std::vector<Row>& GetRows() const { return rows; }
    std::vector<DockPane*> GetPanes() const;
    SIZE GetSize() const { return size; }
    SIZE GetMinSize() const;

    void Relayout(SIZE newSize);

    std::optional<DockPlace> Find(const DockPane& pane) const;
    RECT GetPlace(const DockPane& pane) const;
    // False: there is no room, and nothing has changed. Places beyond the last row or pane mean the end.
    bool Insert(DockPane& pane, DockPlace place);
    // True: it was the last one of its row, which is gone too.
    bool Remove(DockPane& pane);
    // As they were saved. Their sizes are made to fit by the next Relayout().
    void Append(Row row);

    struct DropTarget {
        DockPlace place;
        RECT rect; // where the pane will stand
    };
    // For a pane that is not docked.
    std::optional<DropTarget> FindDropTarget(POINT point, const DockPane& pane) const;

    struct Splitter {
        int row = DockPlace::atEnd; // between its panes; atEnd: between rows
        int index = 0;              // of what comes before it
        bool operator==(const Splitter&) const = default;
    };
    std::optional<Splitter> FindSplitter(POINT point) const;
    int GetLengthBefore(const Splitter& splitter) const; // of the row or pane
    // Only its two neighbours change, and both keep their minimum.
    void MoveSplitter(const Splitter& splitter, int lengthBefore);

private:
    struct Room;
    std::optional<Room> findRoom(const DockPane& pane, DockPlace place) const;

    std::vector<Row> rows;
    SIZE size;
};

int GetMinPaneLength(); // in both directions
