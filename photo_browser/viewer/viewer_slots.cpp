/*
 * Looks files up in a fixed set of three load slots and picks the one to reuse, by last use, so
 * that a new file doesn't displace the slot that its caller still needs.
 */
#include "photo_browser/viewer/viewer_slots.h"

#include <algorithm>

void ViewerSlots::Attach(KpxContext core, const std::function<void(CViewerLoadSlot&)>& ready) {
    for (CViewerLoadSlot& slot : slots)
        slot.Attach(core, ready);
}

CViewerLoadSlot* ViewerSlots::Find(const std::string& path) {
    for (CViewerLoadSlot& slot : slots)
        if (slot.Holds(path)) return &slot;
    return nullptr;
}

CViewerLoadSlot& ViewerSlots::Choose(const CViewerLoadSlot* keep) {
    CViewerLoadSlot* oldest = nullptr;
    for (CViewerLoadSlot& slot : slots) {
        if (&slot == keep) continue;
        if (slot.IsFree()) return slot;
        if (!oldest || slot.GetLastUse() < oldest->GetLastUse()) oldest = &slot;
    }
    // Not null here: `keep` rules out at most one of the three slots.
    return *oldest;
}

bool ViewerSlots::AreBusy() const { return std::ranges::any_of(slots, &CViewerLoadSlot::IsBusy); }

void ViewerSlots::ReleaseAll() {
    ReleaseWhere([](const CViewerLoadSlot&) { return true; });
}
