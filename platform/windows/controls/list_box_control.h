// The window of a list box, also used for the lists of combo boxes.
#pragma once

#include "platform/windows/controls/control.h"
#include "platform/windows/controls/item_list.h"
#include "platform/windows/controls/scroller.h"
#include "platform/windows/controls/type_ahead.h"

class ListBox : public Control {
public:
    LRESULT message(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    // ---- list_box.cpp: messages ----
    void created(const CREATESTRUCT& create) override;
    LRESULT itemMessage(UINT message, WPARAM wParam, LPARAM lParam);
    LRESULT selectionMessage(UINT message, WPARAM wParam, LPARAM lParam);
    int insert(int index, const char* text, bool sorted);
    bool remove(int index);
    void clear();
    void tellDeleted(int index);
    int compare(const ListItem& a, const ListItem& b) const;
    bool many() const { return style() & (LBS_MULTIPLESEL | LBS_EXTENDEDSEL); }
    bool ownerDrawn() const { return style() & (LBS_OWNERDRAWFIXED | LBS_OWNERDRAWVARIABLE); }
    bool hasTexts() const { return !ownerDrawn() || hasStyle(LBS_HASSTRINGS); }
    bool hasChecks() const { return hasStyle(LBS_CHECKBOXES); }

    // ---- list_box_input.cpp: keys and the pointer ----
    void pressed(POINT point, unsigned keys, bool twice) override;
    void moved(POINT point, unsigned keys) override;
    void released(POINT point, unsigned keys) override;
    bool keyDown(int key) override;
    bool character(char32_t character) override;
    void focusChanged(bool got) override;
    void captureLost() override;
    UINT dialogCode(const MSG*) const override { return DLGC_WANTARROWS | DLGC_WANTCHARS; }
    enum class Reach { One, Toggle, Range };
    void choose(int index, Reach reach); // selects an item for the user and notifies the parent of changes
    void chooseAndShow(int index, Reach reach) {
        show(index);
        choose(index, reach);
    }
    void toggleCheck(int index);
    void tell(int notice) const;
    void holdPointer(bool on);
    // For an open list that captures the pointer. True: the press was outside of the client area; it has cancelled the
    // list or was handled by its scroll bar.
    bool pressedOutside(POINT point);

    // ---- list_box_view.cpp: places and painting ----
    void resized() override;
    void fontChanged() override { resized(); }
    void paint(HDC dc, const RECT& area) override;
    void updateScroller();
    int heightOf(int index) const;
    RECT rectOf(int index) const;
    int indexAt(POINT point) const; // -1: below the last item
    int measure(int index) const;   // asks the parent for the height
    void paintItem(HDC dc, int index, const RECT& rect) const;
    void paintByParent(HDC dc, int index, const RECT& rect) const;
    void show(int index);

    ItemList list;
    Scroller down{SB_VERT};
    int current = -1, focusItem = 0, anchorItem = 0; // current: the selected item of a single-selection list
    int rowHeight = 0;
    int shownCurrent = -1; // the current item that was painted last
    bool dragging = false, hotTrack = false, scrolling = false;
    bool wasPressed = false; // since the list has captured the pointer
    TypeAhead typeAhead;
};
