/*
 * Keeps menus as lists of items behind handles, and finds, adds, changes and removes these items.
 * Handles are resolved through one table; functions that address an existing item then use
 * findItem, which decides whether a position is an index in this menu or an id that is searched in
 * sub-menus too. Changes are made directly in the shared Menu object, so whoever holds its pointer
 * sees them at once. An item refers to its sub-menu just by handle, so destroying a menu has to
 * destroy the sub-menus explicitly.
 */
#include "platform/windows/menu_object.h"

#include <algorithm>

#include "platform/base/text.h"

namespace {

HandleTable<HMENU, Menu>& menus() {
    static HandleTable<HMENU, Menu> table;
    return table;
}

// The position of an item. Searching by id includes sub-menus.
struct Place {
    // The shared pointer keeps the menu alive even if its handle is removed meanwhile, but the
    // index is valid only until items are inserted or erased.
    MenuPointer menu;
    size_t index = 0;
    explicit operator bool() const { return menu != nullptr; }
    MenuItem* operator->() const { return &menu->items[index]; }
};

// Searches by id depth first, and the first match wins. An item with a sub-menu is searched
// instead of compared, so its own id never matches and it can be reached by position only.
Place findItem(HMENU handle, UINT position, UINT flags) {
    MenuPointer menu = findMenu(handle);
    if (!menu) return {};
    if (flags & MF_BYPOSITION) return position < menu->items.size() ? Place{menu, position} : Place{};
    for (size_t i = 0; i < menu->items.size(); ++i) {
        const MenuItem& item = menu->items[i];
        if (item.subMenu) {
            if (Place inner = findItem(item.subMenu, position, flags)) return inner;
        } else if (item.id == position && !(item.flags & MF_SEPARATOR))
            return {menu, i};
    }
    return {};
}

MenuItem makeItem(UINT flags, uintptr_t id, std::string_view text) {
    MenuItem item;
    // MF_BYPOSITION tells where to insert and isn't a property of the item.
    item.flags = flags & ~UINT(MF_BYPOSITION);
    item.id = id;
    item.text = text;
    if (flags & MF_POPUP) item.subMenu = HMENU(id);
    return item;
}

} // namespace

MenuPointer findMenu(HMENU menu) { return menu ? menus().find(menu) : nullptr; }

std::string_view labelOf(const MenuItem& item) { return std::string_view(item.text).substr(0, item.text.find('\t')); }

std::string_view keysOf(const MenuItem& item) {
    size_t tab = item.text.find('\t');
    return tab == std::string::npos ? std::string_view() : std::string_view(item.text).substr(tab + 1);
}

char32_t mnemonicOf(const MenuItem& item) {
    std::string_view label = labelOf(item);
    // The last byte is left out, as an & there has no letter behind it. A doubled & is skipped as
    // a pair, so "A&&B&c" gives c.
    for (size_t i = 0; i + 1 < label.size(); ++i)
        if (label[i] == '&') {
            if (label[++i] == '&') continue;
            return foldCase(nextCodePoint(label, i));
        }
    return 0;
}

HMENU CreatePopupMenu() { return menus().add(std::make_shared<Menu>()); }
bool IsMenu(HMENU menu) { return findMenu(menu) != nullptr; }

bool DestroyMenu(HMENU handle) {
    // Removed first, so that a menu that contains itself doesn't lead to an endless recursion.
    MenuPointer menu = menus().remove(handle);
    if (!menu) return false;
    for (const MenuItem& item : menu->items)
        if (item.subMenu) DestroyMenu(item.subMenu);
    return true;
}

bool InsertMenuItem(HMENU handle, UINT position, const MenuItem& item) {
    MenuPointer menu = findMenu(handle);
    if (!menu) return false;
    // A position behind the end is cut to the size, which is how AppendMenu reaches the end with
    // UINT(-1).
    menu->items.insert(menu->items.begin() + ptrdiff_t(std::min<size_t>(position, menu->items.size())), item);
    return true;
}

std::string MenuText(std::string_view name) {
    std::string text;
    for (const char letter : name)
        text += letter == '&' ? "&&" : letter == '\t' ? " " : std::string(1, letter);
    return text;
}

bool AppendMenu(HMENU menu, UINT flags, uintptr_t id, std::string_view text) {
    return InsertMenuItem(menu, UINT(-1), makeItem(flags, id, text));
}

// With an id, the new item goes into the menu that holds the found one, which can be a sub-menu.
// If nothing is found, it goes to the end of the given menu.
bool InsertMenu(HMENU menu, UINT position, UINT flags, uintptr_t id, std::string_view text) {
    Place before = findItem(menu, position, flags);
    if (!before) return AppendMenu(menu, flags, id, text);
    before.menu->items.insert(before.menu->items.begin() + ptrdiff_t(before.index), makeItem(flags, id, text));
    return true;
}

bool RemoveMenu(HMENU menu, UINT position, UINT flags) {
    Place item = findItem(menu, position, flags);
    if (item) item.menu->items.erase(item.menu->items.begin() + ptrdiff_t(item.index));
    return bool(item);
}

bool DeleteMenu(HMENU menu, UINT position, UINT flags) {
    Place item = findItem(menu, position, flags);
    if (item && item->subMenu) DestroyMenu(item->subMenu);
    return RemoveMenu(menu, position, flags);
}

int GetMenuItemCount(HMENU handle) {
    MenuPointer menu = findMenu(handle);
    return menu ? int(menu->items.size()) : -1;
}

bool GetMenuItem(HMENU menu, UINT position, UINT flags, MenuItem* out) {
    Place item = findItem(menu, position, flags);
    if (item && out) *out = *item.operator->();
    return bool(item);
}

bool SetMenuItem(HMENU menu, UINT position, UINT flags, const MenuItem& value) {
    Place item = findItem(menu, position, flags);
    if (item) *item.operator->() = value;
    return bool(item);
}

uintptr_t GetMenuItemID(HMENU menu, int position) {
    Place item = findItem(menu, UINT(position), MF_BYPOSITION);
    return item && !item->subMenu ? item->id : uintptr_t(-1);
}

HMENU GetSubMenu(HMENU menu, int position) {
    Place item = findItem(menu, UINT(position), MF_BYPOSITION);
    return item ? item->subMenu : nullptr;
}

std::string GetMenuString(HMENU menu, UINT position, UINT flags) {
    Place item = findItem(menu, position, flags);
    return item ? item->text : std::string();
}

UINT GetMenuState(HMENU menu, UINT position, UINT flags) {
    Place item = findItem(menu, position, flags);
    return item ? item->flags : UINT(-1);
}

namespace {
// The mask keeps out the bits of flags that only say how to find the item. For example,
// EnableMenuItem with MF_ENABLED turns flags 9 (checked, grayed) into 8 and returns 1.
int changeState(HMENU menu, UINT position, UINT flags, UINT mask) {
    Place item = findItem(menu, position, flags);
    if (!item) return -1;
    UINT before = item->flags & mask;
    item->flags = (item->flags & ~mask) | (flags & mask);
    return int(before);
}
} // namespace

int CheckMenuItem(HMENU menu, UINT position, UINT flags) { return changeState(menu, position, flags, MF_CHECKED); }
int EnableMenuItem(HMENU menu, UINT position, UINT flags) {
    return changeState(menu, position, flags, MF_GRAYED | MF_DISABLED);
}

bool CheckMenuRadioItem(HMENU menu, UINT first, UINT last, UINT chosen, UINT flags) {
    bool found = false;
    // The second condition ends the loop after 0xFFFF rounds, even if last is the greatest UINT,
    // which no value can exceed. Ids without an item are skipped, so the range may have gaps.
    for (UINT each = first; each <= last && each - first < 0xFFFF; ++each) {
        Place item = findItem(menu, each, flags);
        if (!item) continue;
        constexpr UINT mark = MF_CHECKED | MF_RADIOCHECK;
        item->flags = each == chosen ? item->flags | mark : item->flags & ~mark;
        found |= each == chosen;
    }
    return found;
}

bool SetMenuDefaultItem(HMENU handle, UINT position, bool byPosition) {
    MenuPointer menu = findMenu(handle);
    if (!menu) return false;
    // The old mark is cleared before the search, so it is gone even if the new item isn't found.
    for (MenuItem& item : menu->items)
        item.flags &= ~UINT(MF_DEFAULT);
    if (position == UINT(-1)) return true;
    Place item = findItem(handle, position, byPosition ? MF_BYPOSITION : MF_BYCOMMAND);
    if (item) item->flags |= MF_DEFAULT;
    return bool(item);
}
