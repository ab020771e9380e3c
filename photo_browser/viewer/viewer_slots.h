// The three files that a viewer keeps in memory: the current one, the next one and one that was shown before.
#pragma once

#include <array>

#include "photo_browser/viewer/viewer_load_slot.h"

class ViewerSlots {
public:
    void Attach(KpxContext core, const std::function<void(CViewerLoadSlot&)>& ready);

    CViewerLoadSlot* Find(const std::string& path); // null if the file isn't loaded or was changed since then
    // Returns a slot for another file: a free one or, if there is none, the least recently used one, but never `keep`.
    CViewerLoadSlot& Choose(const CViewerLoadSlot* keep = nullptr);

    bool AreBusy() const;

    void ReleaseAll();
    template <typename Condition>
    void ReleaseWhere(Condition condition) {
        for (CViewerLoadSlot& slot : slots)
            if (condition(slot)) slot.Release();
    }

private:
    std::array<CViewerLoadSlot, 3> slots;
};
