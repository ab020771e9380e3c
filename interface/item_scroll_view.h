// A window with equally large items and its own scroll bar. Who derives from it draws them.
#pragma once

#include "platform/classes/basic_controls.h"
#include "platform/classes/tool_tip_ctrl.h"

class CItemScrollView : public CWnd {
public:
    enum class Arrangement {
        Grid,  // as many columns as fit
        Rows,  // one column of items as wide as the view
        Column // one column of items of their own width
    };
    int GetCount() const { return itemCount; }
    int GetSelection() const { return selectedIndex; } // -1: none

    bool PreTranslateMessage(MSG& message) override;

protected:
    CItemScrollView(Arrangement arrangement, SIZE item, SIZE spacing);
    const MessageMap& GetMessageMap() const override;

    // ---- for overriding ----
    virtual void DrawItem(HDC dc, int index, bool selected) = 0;
    virtual void OnBeforeDrawItems(HDC) {}
    virtual void OnAfterDrawItems(HDC) {}
    virtual void OnBeginDrag(int) {}  // the pointer leaves the selected item with the button down
    virtual void OnItemHidden(int) {} // it can't be seen after a move of the items or a change of the size
    virtual std::string GetItemText(int) { return {}; } // for its tip
    virtual void OnSelectedByKey() {}

    // ---- services ----
    void SetItemCount(int count); // the selection stays within
    RECT GetItemRect(int index) const;
    RECT GetItemArea() const; // without the scroll bar
    int HitTest(POINT point) const;
    bool IsItemVisible(int index) const { return index >= firstIndex && index < endIndex(); }
    void Select(int index);               // shows it; tells nobody
    void InvalidateItem(int index) const; // with what stands around it
    void UpdateScrollBar();
    void UpdateToolTips();

    const Arrangement arrangement;
    const int itemWidth, itemHeight, hSpacing, vSpacing;
    bool pressed = false; // the left button went down on an item and the pointer has not left it

private:
    void OnCreate();
    void OnSize(int kind, SIZE client);
    void OnPaint();
    void OnVScroll(int code, int position);
    void OnMouseWheel(UINT keys, int amount);
    void OnRButtonDown(UINT keys, POINT point);
    void OnMouseMove(UINT keys, POINT point);
    Answer OnKeyDown(int key);
    UINT OnGetDlgCode() { return DLGC_WANTARROWS; }
    void OnFocusChange();

    bool layout();
    void showScrollBar(bool on);
    int endIndex() const;
    int lastFirstRow() const;
    void scrollTo(int row);
    void scrollToItem(int index);
    void tellHidden();

    CScrollBar scrollBar;
    CToolTipCtrl toolTip;
    int toolCount = 0;
    int itemCount = 0, selectedIndex = -1;
    int firstIndex = 0; // of the uppermost row
    int columns = 1, visibleRows = 0, totalRows = 0;
    bool scrollBarShown = false;
};
