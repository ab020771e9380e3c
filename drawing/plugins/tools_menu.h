// The menu of additional tools, which is defined by configuration files. Entries are identified by their index in the
// menu and in the submenu; subItem -1 stands for the entry itself.
#pragma once

#include <string>
#include <vector>

#include "platform/base/types.h"

struct ToolsMenuItem {
    std::string name, hint, enabler, command;
    std::vector<ToolsMenuItem> items;
};
// Submenus are sorted before other entries; each part is sorted by name.
void setToolsMenu(std::vector<ToolsMenuItem> items);

#pragma GCC visibility push(default)
extern "C" {
int KmfPIGetToolsMenuCount(int item); // -1: the main menu
// This and the following functions return E_INVALIDARG if the entry doesn't exist. Each result may be null. `picture`
// is always set to null.
HRESULT KmfPIGetToolsMenuInfo(int item, int subItem, const char** name, const char** hint, HBITMAP* picture);
HRESULT KmfPIGetToolsMenuState(int item, int subItem, int* state); // 1: enabled
HRESULT KmfPIStartToolsMenu(int item, int subItem);

int KmfCAPGetToolsMenuCount();
HRESULT KmfCAPGetToolsMenuInfo(uint32_t item, const char** name, int* state); // always S_OK
HRESULT KmfCAPStartToolsMenu(uint32_t item);
}
#pragma GCC visibility pop
