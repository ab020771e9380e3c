/*
 * Fills a combo box with the item texts of a menu resource in menu order, so in an unsorted box
 * the index of an entry is its position in the menu.
 */
#include "tools/KVect5/values/menu_choice.h"

#include "platform/classes/gdi_objects.h"
#include "platform/classes/win_app.h"
#include "platform/windows/controls/combo_box.h"
#include "platform/windows/menu.h"
#include "platform/windows/resources.h"

void fillFromMenu(HWND comboBox, UINT menu, int chosen) {
    const CMenu names = LoadMenu(GetResourceModule(), menu);
    for (int i = 0; i < GetMenuItemCount(names); ++i)
        SendMessage(comboBox, CB_ADDSTRING, 0, LPARAM(GetMenuString(names, UINT(i), MF_BYPOSITION).c_str()));
    // A `chosen` of -1 leaves the box without a selection.
    SendMessage(comboBox, CB_SETCURSEL, WPARAM(chosen));
}
