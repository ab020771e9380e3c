// An open menu: its window, the positions of its rows, and the selected one.
#pragma once

#include "platform/windows/menu_object.h"
#include "platform/windows/window.h"

class MenuPopup {
public:
    MenuPopup(HMENU menu, HWND owner);
    ~MenuPopup();
    MenuPopup(const MenuPopup&) = delete;
    MenuPopup& operator=(const MenuPopup&) = delete;

    SIZE size() const { return extent; }
    void show(const RECT& place); // if the place is lower than the menu's size, the rows can be scrolled

    HMENU menu() const { return handle; }
    HWND window() const { return popup; }
    const MenuItem* item(int index) const;
    int selected() const { return chosen; }
    void select(int index); // -1: none
    RECT rowOnScreen(int index) const;
    bool contains(POINT screen) const;
    int rowAt(POINT screen) const; // -1: none, or a separator
    // The next selectable row, beginning anew at the ends. Disabled rows are skipped only by the keyboard.
    int next(int from, int step) const;
    bool scroll(int rows);
    bool scrollAt(POINT screen); // scrolls if the point is at an edge beyond which there are more rows
    void showMnemonics(bool show);

private:
    static LRESULT procedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam);
    struct Row {
        RECT place;
        int column = 0;
    };
    void layOut();
    SIZE measure(HDC dc, const MenuItem& item, int& keysWidth) const;
    void paint(HDC dc, const RECT& dirty);
    void drawRow(HDC dc, const MenuItem& item, const RECT& row, bool hot);
    void drawOwn(HDC dc, const MenuItem& item, const RECT& row, bool hot);
    void drawSign(HDC dc, const MenuItem& item, const RECT& row, bool hot);

    const HMENU handle;
    const HWND owner;
    MenuPointer content; // shared, so that the items exist while the menu is open
    HWND popup = nullptr;
    std::vector<Row> rows;
    SIZE extent;
    int chosen = -1, offset = 0; // offset: the number of pixels scrolled off the top
    bool mnemonics = false;
};

// The owner of the menu whose message loop runs, the innermost if there are several; null: none. A closed menu counts
// until TrackPopupMenu() returns.
HWND ownerOfRunningMenu();
