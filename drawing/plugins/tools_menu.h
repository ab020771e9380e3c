// The menu of further tools, which configuration files fill. Entries are named by two numbers: that of the menu, and
// that of its submenu; -1 for the second is the entry itself.
#pragma once

#include <string>
#include <vector>

#include "platform/base/types.h"

struct ToolsMenuItem {
    std::string name, hint, enabler, command;
    std::vector<ToolsMenuItem> items;
};
// Submenus come first; in either part the names are in order.
void setToolsMenu(std::vector<ToolsMenuItem> items);

#pragma GCC visibility push(default)
extern "C" {
int KmfPIGetToolsMenuCount(int item); // -1: of the menu itself
// E_INVALIDARG for an entry that doesn't exist, as all that follow. What isn't wanted is null; there are no pictures.
HRESULT KmfPIGetToolsMenuInfo(int item, int subItem, const char** name, const char** hint, HBITMAP* picture);
HRESULT KmfPIGetToolsMenuState(int item, int subItem, int* state); // 1: it is enabled
HRESULT KmfPIStartToolsMenu(int item, int subItem);

int KmfCAPGetToolsMenuCount();
HRESULT KmfCAPGetToolsMenuInfo(uint32_t item, const char** name, int* state); // always S_OK
HRESULT KmfCAPStartToolsMenu(uint32_t item);
}
#pragma GCC visibility pop
