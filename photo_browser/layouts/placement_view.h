// The page with its places, of which one can be chosen. Pictures are dropped there.
#pragma once

#include <functional>

#include "photo_browser/layouts/publish_composer.h"
#include "platform/classes/wnd.h"
#include "platform/windows/controls/control_styles.h"

class CPublishPlacementView : public CWnd {
public:
    explicit CPublishPlacementView(CPublishComposer& composer)
        : composer(composer) {}

    void Open();         // a view of the composer's pages
    void Close();        // before the pages go
    int GetPage() const; // 0: there is none
    void ShowPage(int page);
    void Choose(int place); // -1: none

    // With the mouse button down: from now on the pointer leads something to a place, until the button comes up.
    void BeginDrag();

    std::function<void()> onChosen;           // by the user; may be none
    std::function<void(int place)> onDropped; // what was dragged

protected:
    const MessageMap& GetMessageMap() const override;

private:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;
    void OnLButtonDown(UINT keys, POINT point);
    void OnMouseMove(UINT keys, POINT point);
    void OnLButtonUp(UINT keys, POINT point);
    void OnCaptureChanged() { isDragging = false; }
    void OnSetFocus();
    Answer OnKeyDown(int key);
    UINT OnGetDlgCode() { return DLGC_WANTARROWS; }
    void chooseByUser(int place);
    void OnDestroy();
    int placeAt(POINT point) const; // -1: none

    CPublishComposer& composer;
    Holder<IVnxView> view;
    bool isDragging = false;
};
