// A window with items of equal size and its own scroll bar. Derived classes draw the items.
#pragma once

#include "platform/classes/basic_controls.h"
#include "platform/classes/tool_tip_ctrl.h"

class CItemScrollView : public CWnd {
public:
    enum class Arrangement {
        Grid,  // as many columns as there is space for
        Rows,  // one column; the items are as wide as the view
        Column // one column; the items have their own width
    };
    int GetCount() const { return itemCount; }
    int GetSelection() const { return selectedIndex; } // -1 if there is none

    bool PreTranslateMessage(MSG& message) override;

protected:
    CItemScrollView(Arrangement arrangement, SIZE item, SIZE spacing);
    const MessageMap& GetMessageMap() const override;

    // ---- for overriding ----
    virtual void DrawItem(HDC dc, int index, bool selected) = 0;
    virtual void OnBeforeDrawItems(HDC) {}
    virtual void OnAfterDrawItems(HDC) {}
    virtual void OnBeginDrag(int) {}  // called when the pointer leaves the selected item while the button is pressed
    virtual void OnItemHidden(int) {} // called when the item was scrolled or resized out of view
    virtual std::string GetItemText(int) { return {}; } // returns the text for the tooltip
    virtual void OnChosen() {} // called when a key or the right button has selected another item

    // ---- services ----
    void SetItemCount(int count); // the selection is limited to the new count
    RECT GetItemRect(int index) const;
    RECT GetItemArea() const; // the client area without the scroll bar
    int HitTest(POINT point) const;
    bool IsItemVisible(int index) const { return index >= firstIndex && index < endIndex(); }
    void Select(int index);               // scrolls to the item; sends no notification
    void InvalidateItem(int index) const; // including the frame around it
    void UpdateScrollBar();
    void UpdateToolTips();

    const Arrangement arrangement;
    const int itemWidth, itemHeight, hSpacing, vSpacing;
    bool pressed = false; // the left button was pressed on an item, and the pointer hasn't left it since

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
    int firstIndex = 0; // index of the first item in the topmost visible row
    int columns = 1, visibleRows = 0, totalRows = 0;
    bool scrollBarShown = false;
};
