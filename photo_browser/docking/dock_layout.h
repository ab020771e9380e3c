// Calculates the arrangement of the docked panes, independent of windows: rows from left to right, each with panes from
// top to bottom. A row has the full height of the window; a pane has the full width of its row.
#pragma once

#include <optional>
#include <vector>

#include "photo_browser/docking/gallery_kinds.h"
#include "platform/base/types.h"

struct DockPane {
    GalleryKind kind = GalleryKind::None;
    SIZE size;               // the actual size if the pane is docked, otherwise the wanted one
    bool fixedWidth = false; // the pane and its row keep their width when the window is resized
};

struct DockPlace {
    static constexpr int atEnd = -1, ownRow = -2;
    int row = atEnd;
    int position = ownRow; // index in the row; ownRow: in a new row, which is inserted at `row`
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
    // Returns false and changes nothing if there isn't enough room. Too large indices stand for the end.
    bool Insert(DockPane& pane, DockPlace place);
    // Returns true if its row was removed, too, because the pane was the last one in it.
    bool Remove(DockPane& pane);
    // Adds a row with its saved sizes. Relayout() then fits them to the window.
    void Append(Row row);

    struct DropTarget {
        DockPlace place;
        RECT rect; // the area that the pane will occupy
    };
    // For panes that aren't docked.
    std::optional<DropTarget> FindDropTarget(POINT point, const DockPane& pane) const;

    struct Splitter {
        int row = DockPlace::atEnd; // row that contains the splitter; atEnd: the splitter is between rows
        int index = 0;              // index of the row or pane before the splitter
        bool operator==(const Splitter&) const = default;
    };
    std::optional<Splitter> FindSplitter(POINT point) const;
    int GetLengthBefore(const Splitter& splitter) const; // width of the row or height of the pane before the splitter
    // Changes only the two neighbours of the splitter, and keeps their minimum lengths.
    void MoveSplitter(const Splitter& splitter, int lengthBefore);

private:
    struct Room;
    std::optional<Room> findRoom(const DockPane& pane, DockPlace place) const;

    std::vector<Row> rows;
    SIZE size;
};

int GetMinPaneLength(); // for width and height
