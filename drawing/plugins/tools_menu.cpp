#include "drawing/plugins/tools_menu.h"

#include <algorithm>

#include "drawing/plugins/command_texts.h"
#include "platform/base/exported.h"
#include "platform/base/text.h"

namespace {
using Items = std::vector<ToolsMenuItem>;
Items& menu() {
    static auto* items = new Items;
    return *items;
}

void sort(Items& items) {
    std::ranges::stable_sort(items, [](const ToolsMenuItem& a, const ToolsMenuItem& b) {
        return a.items.empty() != b.items.empty() ? b.items.empty() : compareLocale(a.name, b.name) < 0;
    });
    for (ToolsMenuItem& item : items)
        sort(item.items);
}

const ToolsMenuItem* at(const Items& items, int index) {
    return index >= 0 && size_t(index) < items.size() ? &items[size_t(index)] : nullptr;
}
const ToolsMenuItem* find(int item, int subItem) {
    const ToolsMenuItem* found = at(menu(), item);
    return found && subItem != -1 ? at(found->items, subItem) : found;
}
const char* orNull(const std::string& text) { return text.empty() ? nullptr : text.c_str(); }
} // namespace

void setToolsMenu(Items items) {
    sort(items);
    std::swap(menu(), items);
}

int KmfPIGetToolsMenuCount(int item) {
    if (item == -1) return int(menu().size());
    const ToolsMenuItem* found = at(menu(), item);
    return found ? int(found->items.size()) : 0;
}

HRESULT KmfPIGetToolsMenuInfo(int item, int subItem, const char** name, const char** hint, HBITMAP* picture) {
    const ToolsMenuItem* found = find(item, subItem);
    if (!found) return E_INVALIDARG;
    if (name) *name = found->name.c_str();
    if (hint) *hint = orNull(found->hint);
    if (picture) *picture = nullptr;
    return S_OK;
}

HRESULT KmfPIGetToolsMenuState(int item, int subItem, int* state) {
    if (!find(item, subItem)) return E_INVALIDARG;
    if (state) *state = true;
    return S_OK;
}

HRESULT KmfPIStartToolsMenu(int item, int subItem) {
    const ToolsMenuItem* found = find(item, subItem);
    if (!found) return E_INVALIDARG;
    if (found->command.empty()) return E_FAIL;
    const std::string command = found->command; // a copy, as the command may change the menu
    return exported([&] { return runCommands(command, 0, 0); }, E_OUTOFMEMORY);
}

int KmfCAPGetToolsMenuCount() { return KmfPIGetToolsMenuCount(-1); }
HRESULT KmfCAPGetToolsMenuInfo(uint32_t item, const char** name, int* state) {
    KmfPIGetToolsMenuInfo(int(item), -1, name, nullptr, nullptr);
    KmfPIGetToolsMenuState(int(item), -1, state);
    return S_OK;
}
HRESULT KmfCAPStartToolsMenu(uint32_t item) { return KmfPIStartToolsMenu(int(item), -1); }
