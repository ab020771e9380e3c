// The commands for files that menus offer, also available by name. Main thread only.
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
    // Inserts the commands at `position`, with ids from first to last. Returns the highest offset used + 1, or an
    // error.
    virtual HRESULT QueryContextMenu(HMENU menu, UINT position, UINT first, UINT last, UINT flags) = 0;
    virtual HRESULT InvokeCommand(HWND owner, UINT offset) = 0; // offset: the command's id minus `first`
    // verb: "open", "edit", "properties", or a name that was passed to setVerb(). "edit" is the same as "open" unless
    // setVerb() has changed it.
    virtual HRESULT InvokeVerb(HWND owner, std::string_view verb) = 0;
};

// All items are in `folder`. Without items, the menu is for the folder itself.
HRESULT createContextMenu(const ItemIdList& folder, const std::vector<ItemIdList>& items, IContextMenu** out);

// Sets the action for verbs like "edit", "find" and "print", which desktops don't have. An empty action removes it.
using VerbAction = std::function<HRESULT(HWND owner, const std::vector<std::string>& paths)>;
void setVerb(const std::string& verb, VerbAction action);

#pragma GCC visibility pop
