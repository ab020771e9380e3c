// Stores the last position of each kind of gallery, so that galleries return there when they are opened, docked or
// undocked.
#pragma once

#include <map>
#include <string>

#include "photo_browser/docking/dock_layout.h"

std::string GetKindSection(GalleryKind kind); // section of the settings

struct DockedMemory {
    DockPlace place;
    SIZE size;
};
bool ReadDocked(GalleryKind kind); // whether it was docked the last time
DockedMemory ReadDockedPlace(GalleryKind kind);
void SaveDockedPlace(GalleryKind kind, const DockedMemory& docked);

// Stored positions include closed galleries in the same row, so that all return in their original order.
// CountClosedIn() converts a position in the layout to a stored one, CountClosedOut() a stored one to one in the
// layout.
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

// The stored positions contain indices of rows, which must be adjusted when rows are added or removed. When the last
// gallery of a row was closed, the kinds that had their position in that row are recorded. If one of them is docked
// again, its row is recreated.
bool RowRemembersKind(GalleryKind kind, int row);
void RecordRowRemoved(GalleryKind kind, int row);
void RecordRowAdded(int row);
void RecordRowRestored(int row); // a removed row was recreated at this index

// Preserves the stored positions while all galleries are closed and another arrangement is loaded. Rows removed by that
// aren't to be recreated.
class PlacesBeforeClosing {
public:
    PlacesBeforeClosing();
    // Shown: the new layout. Restores the positions of all kinds that aren't in it.
    void Restore(const DockLayout& shown) const;

private:
    std::map<GalleryKind, DockPlace> places;
};
