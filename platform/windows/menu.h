// Pop-up menus and keyboard shortcuts. A menu is a list of items that exists until it is destroyed. Showing it runs a
// modal message loop.
#pragma once

#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "platform/base/types.h"

struct MSG;

#pragma GCC visibility push(default)

enum MenuFlag : UINT {
    MF_BYCOMMAND = 0, // finds an item by its id, also in sub-menus
    MF_STRING = 0,
    MF_ENABLED = 0,
    MF_UNCHECKED = 0,
    MF_GRAYED = 1,
    MF_DISABLED = 2, // has the same effect as MF_GRAYED
    MF_CHECKED = 8,
    MF_POPUP = 0x10, // id is the handle of the sub-menu
    MF_MENUBARBREAK = 0x20,
    MF_MENUBREAK = 0x40, // the item begins a new column
    MF_HILITE = 0x80,
    MF_OWNERDRAW = 0x100,
    MF_RADIOCHECK = 0x200, // the check mark is a dot
    MF_BYPOSITION = 0x400,
    MF_SEPARATOR = 0x800,
    MF_DEFAULT = 0x1000,
    MF_MOUSESELECT = 0x8000
};

// All properties of an item. The text may contain "&" before its access key, and a tab before its shortcut.
struct MenuItem {
    uintptr_t id = 0;
    UINT flags = 0;
    std::string text;
    HMENU subMenu = nullptr;
    HBITMAP icon = nullptr; // 32 bits, premultiplied; the caller keeps the ownership
    uintptr_t data = 0;     // for the caller, for example for owner-drawn items
};

HMENU CreatePopupMenu();
bool DestroyMenu(HMENU menu); // including its sub-menus
bool IsMenu(HMENU menu);

bool AppendMenu(HMENU menu, UINT flags, uintptr_t id, std::string_view text = {});
// Converts a name to the text of an item, so that "&" is displayed unchanged.
std::string MenuText(std::string_view name);
bool InsertMenu(HMENU menu, UINT position, UINT flags, uintptr_t id, std::string_view text = {});
bool InsertMenuItem(HMENU menu, UINT position, const MenuItem& item); // at the end if there is no such position
bool RemoveMenu(HMENU menu, UINT position, UINT flags);               // doesn't destroy a sub-menu
bool DeleteMenu(HMENU menu, UINT position, UINT flags);               // also destroys its sub-menu

int GetMenuItemCount(HMENU menu); // -1: not a menu
bool GetMenuItem(HMENU menu, UINT position, UINT flags, MenuItem* item);
bool SetMenuItem(HMENU menu, UINT position, UINT flags, const MenuItem& item);
uintptr_t GetMenuItemID(HMENU menu, int position); // uintptr_t(-1) for a sub-menu or if there is no such item
HMENU GetSubMenu(HMENU menu, int position);
std::string GetMenuString(HMENU menu, UINT position, UINT flags);
UINT GetMenuState(HMENU menu, UINT position, UINT flags); // UINT(-1): no such item

int CheckMenuItem(HMENU menu, UINT position, UINT flags);  // returns the previous state, -1: no such item
int EnableMenuItem(HMENU menu, UINT position, UINT flags); // returns the previous state, -1: no such item
bool CheckMenuRadioItem(HMENU menu, UINT first, UINT last, UINT chosen, UINT flags);
bool SetMenuDefaultItem(HMENU menu, UINT position, bool byPosition); // UINT(-1): none

enum TrackMenuFlag : UINT {
    TPM_LEFTBUTTON = 0,
    TPM_LEFTALIGN = 0,
    TPM_TOPALIGN = 0,
    TPM_RIGHTBUTTON = 2, // items can also be chosen with the right button
    TPM_CENTERALIGN = 4,
    TPM_RIGHTALIGN = 8,
    TPM_VCENTERALIGN = 0x10,
    TPM_BOTTOMALIGN = 0x20,
    // If there is no room, the menu avoids the excluded rectangle vertically instead of horizontally.
    TPM_VERTICAL = 0x40,
    TPM_NONOTIFY = 0x80,
    TPM_RETURNCMD = 0x100
};
// Returns when an item was chosen or the menu was closed. With TPM_RETURNCMD, the result is the item's id, 0 for none.
// Otherwise the owner gets WM_COMMAND, and the result tells whether the menu was shown. The menu doesn't cover the
// rectangle `exclude`.
intptr_t TrackPopupMenu(HMENU menu, UINT flags, int x, int y, HWND owner, const RECT* exclude = nullptr);
bool EndMenu(); // closes all open menus

// ---- messages for owner-drawn items of menus, list boxes, combo boxes and buttons -----------------------------------

enum OwnerDrawType : UINT { ODT_MENU = 1, ODT_LISTBOX, ODT_COMBOBOX, ODT_BUTTON, ODT_STATIC, ODT_HEADER = 100 };
enum OwnerDrawAction : UINT { ODA_DRAWENTIRE = 1, ODA_SELECT = 2, ODA_FOCUS = 4 };
enum OwnerDrawState : UINT {
    ODS_SELECTED = 1,
    ODS_GRAYED = 2,
    ODS_DISABLED = 4,
    ODS_CHECKED = 8,
    ODS_FOCUS = 0x10,
    ODS_DEFAULT = 0x20,
    ODS_HOTLIGHT = 0x40,
    ODS_COMBOBOXEDIT = 0x1000
};
struct MEASUREITEMSTRUCT { // lParam of WM_MEASUREITEM: the owner fills in the size
    UINT CtlType = ODT_MENU, CtlID = 0;
    uintptr_t itemID = 0;
    int itemWidth = 0, itemHeight = 0;
    uintptr_t itemData = 0;
};
struct DRAWITEMSTRUCT { // lParam of WM_DRAWITEM
    UINT CtlType = ODT_MENU, CtlID = 0;
    uintptr_t itemID = 0;
    UINT itemAction = ODA_DRAWENTIRE, itemState = 0;
    HWND hwndItem = nullptr; // null for menus
    HMENU menu = nullptr;
    HDC hDC = nullptr;
    RECT rcItem;
    uintptr_t itemData = 0;
};
struct DELETEITEMSTRUCT { // lParam of WM_DELETEITEM
    UINT CtlType = ODT_LISTBOX, CtlID = 0;
    uintptr_t itemID = 0;
    HWND hwndItem = nullptr;
    uintptr_t itemData = 0;
};
struct COMPAREITEMSTRUCT { // lParam of WM_COMPAREITEM: -1, 0 or 1
    UINT CtlType = ODT_LISTBOX, CtlID = 0;
    HWND hwndItem = nullptr;
    uintptr_t itemID1 = 0, itemData1 = 0, itemID2 = 0, itemData2 = 0;
};

// The high word of the answer to WM_MENUCHAR.
enum : int { MNC_IGNORE = 0, MNC_CLOSE = 1, MNC_EXECUTE = 2, MNC_SELECT = 3 };
enum : int { MSGF_DIALOGBOX = 0, MSGF_MESSAGEBOX = 1, MSGF_MENU = 2 }; // wParam of WM_ENTERIDLE

// ---- shortcuts --------------------------------------------------------------------------------------------------

struct ACCEL {
    enum : BYTE { Virtual = 1, Shift = 4, Control = 8, Alt = 0x10 };
    BYTE fVirt = Virtual;
    WORD key = 0; // a VK_ code, or a character if Virtual isn't set
    WORD cmd = 0;
};
HACCEL CreateAcceleratorTable(std::span<const ACCEL> entries);
bool DestroyAcceleratorTable(HACCEL table);
std::vector<ACCEL> CopyAcceleratorTable(HACCEL table);
// True: the message was a shortcut, and the window got its WM_COMMAND (with 1 in the high word).
bool TranslateAccelerator(HWND window, HACCEL table, const MSG& message);

#pragma GCC visibility pop
