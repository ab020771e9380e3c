// The three files that a viewer keeps: the shown one, the next one, and one that was shown before.
#pragma once

#include <array>

#include "photo_browser/viewer/viewer_load_slot.h"

class ViewerSlots {
public:
    void Attach(KpxContext core, const std::function<void(CViewerLoadSlot&)>& ready);

    CViewerLoadSlot* Find(const std::string& path); // unchanged on the disk; null: none
    // For another file: a free one, else the one that was used longest ago. Never the kept one.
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
