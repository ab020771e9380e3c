// The desktop's own commands on files, for menus and by name. Main thread only.
#pragma once

#include <functional>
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
    // "open", "properties", and what a program has set with setVerb(). Without that "edit" opens, and others fail.
    virtual HRESULT InvokeVerb(HWND owner, std::string_view verb) = 0;
};

// Of items in one folder; no items mean the folder itself.
HRESULT createContextMenu(const ItemIdList& folder, const std::vector<ItemIdList>& items, IContextMenu** out);

// Desktops have no "edit", "find" and "print" for files: a program that has them itself says how. An empty one forgets
// it.
using VerbAction = std::function<HRESULT(HWND owner, const std::vector<std::string>& paths)>;
void setVerb(const std::string& verb, VerbAction action);

#pragma GCC visibility pop
