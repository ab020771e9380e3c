/*
 * Renumbers the entries of a menu and its submenus and later maps them back through the list of
 * old IDs, with one recursive walk that writes back only the entries its callback changed.
 */
#include "browser_core/folders/menu_ids.h"

template <typename Change>
void MenuIds::forEachEntry(HMENU menu, Change change) {
    for (int i = 0; i < GetMenuItemCount(menu); ++i) {
        MenuItem entry;
        if (!GetMenuItem(menu, UINT(i), MF_BYPOSITION, &entry)) continue;
        if (entry.subMenu)
            forEachEntry(entry.subMenu, change);
        else if (change(entry.id))
            SetMenuItem(menu, UINT(i), MF_BYPOSITION, entry);
    }
}

MenuIds::MenuIds(HMENU menu)
    : menu(menu) {
    forEachEntry(menu, [&](uintptr_t& id) {
        own.push_back(id);
        // Taken after the push, so numbering starts at 1 and 0 stays free for "nothing chosen".
        id = own.size();
        return true;
    });
}

MenuIds::~MenuIds() {
    forEachEntry(menu, [&](uintptr_t& id) {
        // The desktop's commands start at nextFree() and are left alone, as they have no entry in
        // `own`.
        const bool isHosts = id >= 1 && id < nextFree();
        if (isHosts) id = ownId(UINT(id));
        return isHosts;
    });
}
