// The desktop's own commands on files, for menus and by name. Main thread only.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "platform/objects/unknown.h"
#include "platform/shell/item_id_list.h"

#pragma GCC visibility push(default)

enum ContextMenuFlag : UINT { CMF_NORMAL = 0, CMF_DEFAULTONLY = 1, CMF_EXPLORE = 4 };

class IContextMenu : public IUnknown {
public:
    static constexpr IID iid = {0x214E4, 0, 0, {0xC0, 0, 0, 0, 0, 0, 0, 0x46}};
    // Adds entries at the position with ids from first to last. Gives the highest offset used + 1, or a failure.
    virtual HRESULT QueryContextMenu(HMENU menu, UINT position, UINT first, UINT last, UINT flags) = 0;
    virtual HRESULT InvokeCommand(HWND owner, UINT offset) = 0; // the id less the first one
    // "open", "edit" (which opens as well) and "properties"; others fail: desktops have no such commands for files.
    virtual HRESULT InvokeVerb(HWND owner, std::string_view verb) = 0;
};

// Of items in one folder; no items mean the folder itself.
HRESULT createContextMenu(const ItemIdList& folder, const std::vector<ItemIdList>& items, IContextMenu** out);

#pragma GCC visibility pop
