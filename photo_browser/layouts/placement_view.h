// Shows a page with its places for pictures. The user selects a place or drops a picture on it.
#pragma once

#include <functional>

#include "photo_browser/layouts/publish_composer.h"
#include "platform/classes/wnd.h"
#include "platform/windows/controls/control_styles.h"

class CPublishPlacementView : public CWnd {
public:
    explicit CPublishPlacementView(CPublishComposer& composer)
        : composer(composer) {}

    void Open();         // creates a view of the composer's pages
    void Close();        // to be called before the pages are deleted
    int GetPage() const; // 0 if there is none
    void ShowPage(int page);
    void Choose(int place); // -1: selects none

    // To be called while the left mouse button is down. From then on the pointer shows whether a place is below it,
    // until the button is released.
    void BeginDrag();

    std::function<void()> onChosen;           // called when the user has selected a place or none
    std::function<void(int place)> onDropped; // called with the place where the button was released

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
    int placeAt(POINT point) const; // -1 if there is none

    CPublishComposer& composer;
    Holder<IVnxView> view;
    bool isDragging = false;
};
