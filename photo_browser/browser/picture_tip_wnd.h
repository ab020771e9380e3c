// The thumbnail that appears beside the pointer when it rests on a row of the item list. A child of the list: it stays
// inside it and hands all its mouse messages on.
#pragma once

#include "photo_browser/browser/browser_item.h"
#include "photo_browser/browser/cell_layout.h"
#include "platform/classes/wnd.h"

class CPictureTipWnd : public CWnd {
public:
    bool Create(HWND list); // hidden

    void SetCellLayout(std::unique_ptr<CellLayout> newLayout);
    void Track(KpxFolder newFolder, KpxItem newItem); // for each move of the mouse over the list
    void Hide() { Track(nullptr, nullptr); }
    void ReleaseItem(); // lets go of its preview
    void OnItemRemoved(KpxItem gone);
    void SetListToolTip(HWND toolTip); // the list's own, while it is shown; it goes to the edge of this one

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
    int waited = notWaiting; // milliseconds since its preview was asked for; it is about to appear
    HWND listToolTip = nullptr;
    bool isLeftOfPointer = false, isAbovePointer = false;
};
