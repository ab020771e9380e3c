// Where galleries of each kind were last, so that they return there when they are opened, docked or made to float
// again.
#pragma once

#include <map>
#include <string>

#include "photo_browser/docking/dock_layout.h"

std::string GetKindSection(GalleryKind kind); // in the settings

struct DockedMemory {
    DockPlace place;
    SIZE size;
};
bool ReadDocked(GalleryKind kind); // it was docked the last time
DockedMemory ReadDockedPlace(GalleryKind kind);
void SaveDockedPlace(GalleryKind kind, const DockedMemory& docked);

// Galleries that are closed keep their turn in the row, so that all return in their order. Counted with them, and as
// the layout counts now.
DockPlace CountClosedIn(DockPlace place, GalleryKind own, const DockLayout& layout);
DockPlace CountClosedOut(DockPlace place, GalleryKind own, const DockLayout& layout);

struct FloatMemory {
    RECT place; // of the frame in its normal state
    int showCommand = 0;
};
FloatMemory ReadFloatPlace(GalleryKind kind);
void SaveFloatPlace(GalleryKind kind, const FloatMemory& floating);
void SaveFullScreen(GalleryKind kind, bool on);
bool ReadFullScreen(GalleryKind kind);
void SaveDocked(GalleryKind kind, bool docked);

// Rows come and go, and the places of all kinds are counted in rows. A row that went with its last gallery is made
// again at its index when one of those returns that had their place in it.
bool RowRemembersKind(GalleryKind kind, int row);
void RecordRowRemoved(GalleryKind kind, int row);
void RecordRowAdded(int row);
void RecordRowRestored(int row); // the one that was removed there

// All galleries are closed, and another arrangement is loaded: no row is missed then.
class PlacesBeforeClosing {
public:
    PlacesBeforeClosing();
    void Restore(const DockLayout& shown) const; // of the kinds that it doesn't show

private:
    std::map<GalleryKind, DockPlace> places;
};
