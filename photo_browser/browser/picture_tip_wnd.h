// Shows the thumbnail of a row in the item list while the pointer rests on it. It is a child of the list, so it can't
// extend beyond it, and passes all mouse input on.
#pragma once

#include "photo_browser/browser/browser_item.h"
#include "photo_browser/browser/cell_layout.h"
#include "platform/classes/wnd.h"

class CPictureTipWnd : public CWnd {
public:
    bool Create(HWND list); // creates it hidden

    void SetCellLayout(std::unique_ptr<CellLayout> newLayout);
    void Track(KpxFolder newFolder, KpxItem newItem); // to be called for each mouse movement over the list
    void Hide() { Track(nullptr, nullptr); }
    void ReleaseItem(); // stops using the item and its preview
    void OnItemRemoved(KpxItem gone);
    // The list's own tooltip while it is shown; it is moved to the edge of this window.
    void SetListToolTip(HWND toolTip);

protected:
    const MessageMap& GetMessageMap() const override;

private:
    bool isShowing() const;
    bool hasPreview() const;
    void place();
    void dockToolTip();
    void OnTimer();
    void OnPaint();
    int OnNcHitTest() const { return HTTRANSPARENT; }

    std::unique_ptr<CellLayout> layout;
    KpxFolder folder = nullptr;
    KpxItem item = nullptr;
    static constexpr int notWaiting = -1;
    int waited = notWaiting; // milliseconds since the preview was requested and the tip may appear
    HWND listToolTip = nullptr;
    bool isLeftOfPointer = false, isAbovePointer = false;
};
