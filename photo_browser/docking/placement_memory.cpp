/*
 * Keeps in the settings where each kind of gallery was last docked or floating, and falls back to
 * a table of defaults for values that aren't stored. A docked place exists in two numberings: the
 * stored one counts the closed galleries of the row, the layout's doesn't, and two functions
 * convert between them by finding out which kinds the layout lacks. Because the kinds store the
 * index of their row, adding or removing a row means shifting the indices of the kinds behind it.
 * A separate section holds, for a row index, a bit mask of the kinds that had their place in a row
 * removed there.
 */
#include "photo_browser/docking/placement_memory.h"

#include <algorithm>
#include <set>

#include "photo_browser/base/settings.h"
#include "photo_browser/base/stored_lengths.h"
#include "platform/graphics/scale.h"
#include "platform/windows/window.h"

namespace {
constexpr const char* rowsSection = "Windows\\Gallery\\Rows";

// Lengths and positions are unscaled here; the readers pass them through px() before they use them
// as defaults.
struct KindDefaults {
    const char* name;
    bool docked;
    DockPlace place;
    SIZE dockedSize;
    RECT floating; // left, top, width, height
};
const KindDefaults& defaultsOf(GalleryKind kind) {
    static constexpr KindDefaults tree{"Tree", true, {0, 0}, {220, 400}, {100, 100, 250, 400}},
        preview{"Preview", false, {0, DockPlace::atEnd}, {220, 220}, {200, 200, 300, 300}},
        browser{"Browser", true, {1, 0}, {400, 400}, {100, 100, 500, 500}},
        editor{"Editor", false, {1, DockPlace::atEnd}, {400, 400}, {100, 100, 500, 500}};
    switch (kind) {
    case GalleryKind::Tree: return tree;
    case GalleryKind::Preview: return preview;
    case GalleryKind::Browser: return browser;
    default: return editor;
    }
}

// Gives -1 for a kind without a stored row, while ReadDockedPlace() would give the default row.
// The functions for rows thus neither shift nor record such a kind.
int readRow(GalleryKind kind) { return SettingsReadInt(GetKindSection(kind), "dockedRow", -1); }
void writeRow(GalleryKind kind, int row) { SettingsWriteInt(GetKindSection(kind), "dockedRow", row); }
// Positions that the kinds missing from the layout claim in this row. A kind without stored values
// counts with its default place, and negative positions are left out because they are markers, not
// indices. The ascending order of the set matters to CountClosedIn().
std::set<int> closedPositions(int row, GalleryKind own, const DockLayout& layout) {
    std::set<int> positions;
    const std::vector<DockPane*> docked = layout.GetPanes();
    for (const GalleryKind kind : galleryKinds) {
        const DockPlace place = ReadDockedPlace(kind).place;
        const bool isClosed = kind != own && std::ranges::find(docked, kind, &DockPane::kind) == docked.end();
        if (isClosed && place.row == row && place.position >= 0) positions.insert(place.position);
    }
    return positions;
}

int readKinds(int row) { return SettingsReadInt(rowsSection, std::to_string(row), 0); }
void writeKinds(int row, int kinds) { SettingsWriteInt(rowsSection, std::to_string(row), kinds); }
} // namespace

std::string GetKindSection(GalleryKind kind) { return std::string("Windows\\Gallery\\") + defaultsOf(kind).name; }

bool ReadDocked(GalleryKind kind) {
    return SettingsReadInt(GetKindSection(kind), "docked", defaultsOf(kind).docked) != 0;
}
void SaveDocked(GalleryKind kind, bool docked) { SettingsWriteInt(GetKindSection(kind), "docked", docked); }

DockedMemory ReadDockedPlace(GalleryKind kind) {
    const std::string section = GetKindSection(kind);
    const KindDefaults& missing = defaultsOf(kind);
    return {{SettingsReadInt(section, "dockedRow", missing.place.row),
             std::max(SettingsReadInt(section, "dockedPos", missing.place.position), DockPlace::atEnd)},
            {SettingsReadInt(section, "dockedCX", px(missing.dockedSize.cx)),
             SettingsReadInt(section, "dockedCY", px(missing.dockedSize.cy))}};
}

void SaveDockedPlace(GalleryKind kind, const DockedMemory& docked) {
    const std::string section = GetKindSection(kind);
    SettingsWriteInt(section, "dockedRow", docked.place.row);
    SettingsWriteInt(section, "dockedPos", docked.place.position);
    SettingsWriteInt(section, "dockedCX", docked.size.cx);
    SettingsWriteInt(section, "dockedCY", docked.size.cy);
}

// Works because the closed positions come in ascending order and each one passed moves the place
// on. With 1 and 2 closed, position 1 in the layout becomes 2, then 3. Negative markers stay as
// they are.
DockPlace CountClosedIn(DockPlace place, GalleryKind own, const DockLayout& layout) {
    for (const int closed : closedPositions(place.row, own, layout))
        place.position += closed <= place.position;
    return place;
}

DockPlace CountClosedOut(DockPlace place, GalleryKind own, const DockLayout& layout) {
    const std::set<int> closed = closedPositions(place.row, own, layout);
    // Subtracts the number of closed positions below the stored one: with 1 and 2 closed, a stored
    // 3 becomes 1 again.
    if (place.position > 0) place.position -= int(std::distance(closed.begin(), closed.lower_bound(place.position)));
    return place;
}

FloatMemory ReadFloatPlace(GalleryKind kind) {
    const std::string section = GetKindSection(kind);
    const RECT& missing = defaultsOf(kind).floating;
    const int left = SettingsReadInt(section, "posX", px(missing.left)),
              top = SettingsReadInt(section, "posY", px(missing.top));
    // A stored length below the least length of a pane is raised to it.
    const auto length = [&](const char* name, int usual) {
        constexpr int most = 32768;
        return std::max(SettingsReadLength(section, name, px(usual), 0, most), GetMinPaneLength());
    };
    // The defaults hold a width and a height in right and bottom, so the edges are computed below:
    // at a scale of 1, left 100 and width 250 give a right edge of 350.
    const int width = length("cx", missing.right), height = length("cy", missing.bottom);
    return {{left, top, left + width, top + height},
            SettingsReadInt(section, "showCmd", SW_SHOWNA, SW_SHOWNORMAL, SW_RESTORE)};
}

void SaveFloatPlace(GalleryKind kind, const FloatMemory& floating) {
    const std::string section = GetKindSection(kind);
    SettingsWriteInt(section, "posX", floating.place.left);
    SettingsWriteInt(section, "posY", floating.place.top);
    SettingsWriteLength(section, "cx", floating.place.width());
    SettingsWriteLength(section, "cy", floating.place.height());
    SettingsWriteInt(section, "showCmd", floating.showCommand);
}

void SaveFullScreen(GalleryKind kind, bool on) { SettingsWriteInt(GetKindSection(kind), "bFullScreen", on); }
bool ReadFullScreen(GalleryKind kind) { return SettingsReadInt(GetKindSection(kind), "bFullScreen", 0) != 0; }

// ---- rows -----------------------------------------------------------------------------------------------------------

bool RowRemembersKind(GalleryKind kind, int row) { return (readKinds(row) & int(kind)) != 0; }

void RecordRowRemoved(GalleryKind kind, int row) {
    // The kinds are combined as bits, so each needs a bit of its own. What was recorded for this
    // index before is kept, and the closed kind is added even if its stored row differs.
    int kinds = readKinds(row) | int(kind);
    for (const GalleryKind each : galleryKinds) {
        const int own = readRow(each);
        if (own == row) kinds |= int(each);
        if (own > row) writeRow(each, own - 1);
    }
    writeKinds(row, kinds);
}

void RecordRowAdded(int row) {
    // Positions in a removed row that was at this index stay, so that the recreated row comes before the one that
    // followed it.
    for (const GalleryKind each : galleryKinds) {
        // If row 1 is added, a kind stored in row 2 goes to 3, and one in row 1 goes to 2 unless
        // it is recorded for the removed row 1.
        const int own = readRow(each);
        if (own > row || (own == row && !RowRemembersKind(each, row))) writeRow(each, own + 1);
    }
}

void RecordRowRestored(int row) {
    // Has to come before the mask is cleared. Otherwise the kinds of the recreated row would no
    // longer be recognized and would be shifted behind it.
    RecordRowAdded(row);
    writeKinds(row, 0);
}

PlacesBeforeClosing::PlacesBeforeClosing() {
    for (const GalleryKind kind : galleryKinds)
        if (readRow(kind) >= 0) places[kind] = ReadDockedPlace(kind).place;
}

void PlacesBeforeClosing::Restore(const DockLayout& shown) const {
    SettingsDeleteKeyTree(rowsSection);
    const std::vector<DockPane*> docked = shown.GetPanes();
    // Puts back the place alone and keeps the size that is stored now. Kinds without a stored row
    // aren't in the map, so no defaults are written for them.
    for (const auto& [kind, place] : places)
        if (std::ranges::find(docked, kind, &DockPane::kind) == docked.end())
            SaveDockedPlace(kind, {place, ReadDockedPlace(kind).size});
}
