// The items of a menu, shared by the functions of menu.h and the open menu.
#pragma once

#include <vector>

#include "platform/base/handle_table.h"
#include "platform/windows/menu.h"

struct Menu {
    std::vector<MenuItem> items;

    bool isChoice(size_t index) const { return index < items.size() && !(items[index].flags & MF_SEPARATOR); }
};
using MenuPointer = std::shared_ptr<Menu>;

MenuPointer findMenu(HMENU menu);

inline bool canChoose(const MenuItem& item) { return !(item.flags & (MF_GRAYED | MF_DISABLED | MF_SEPARATOR)); }
// Text before the tab, and the shortcut behind it.
std::string_view labelOf(const MenuItem& item);
std::string_view keysOf(const MenuItem& item);
char32_t mnemonicOf(const MenuItem& item); // the access key in folded case; 0 = none
