// Context menus of items, and commands by their verb.
#include "browser_core/folders/folder.h"
#include "browser_core/folders/menu_ids.h"
#include "browser_core/shell_commands.h"
#include "platform/base/exported.h"
#include "platform/shell/context_menu.h"
#include "platform/windows/window.h"

namespace {
// QueryContextMenu may give the desktop's commands IDs from the first free one up to this one.
constexpr UINT lastMenuId = 0x8000;

// A separate owner of the menu, since the host's window would take the IDs of the desktop's commands for its own.
class MenuOwner {
public:
    explicit MenuOwner(HWND parent) {
        constexpr char className[] = "{3D12DCC2-3954-44f0-A781-A344F60AF6F9}";
        RegisterClass({.lpfnWndProc = DefWindowProc, .lpszClassName = className});
        window = CreateWindowEx(0, className, "ContextMenuParent", WS_POPUP, 0, 0, 0, 0, parent, 0, nullptr);
    }
    ~MenuOwner() { DestroyWindow(window); }
    MenuOwner(const MenuOwner&) = delete;
    HWND window;
};

// Handles that find nothing are skipped, so two valid ones out of three give a menu for two items.
// With null `items` or a count of 0 the list stays empty, and the menu is requested for the
// folder's place alone.
HRESULT menuOf(const Folder& folder, const KpxItem* items, int count, Holder<IContextMenu>& menu) {
    std::vector<ItemIdList> ids;
    for (int i = 0; items && i < count; ++i)
        if (const Item* const item = folder.item(items[i])) ids.push_back(item->data.id);
    if (count > 0 && items && ids.empty()) return E_INVALIDARG; // all of them were removed
    return createContextMenu(folder.place, ids, menu.out());
}

const char* nameOf(int verb) {
    switch (verb) {
    case KpxProperties: return "properties";
    case KpxEdit: return "edit";
    case KpxFind: return "find";
    case KpxPrint: return "print";
    default: return "open";
    }
}
} // namespace

HRESULT KpxFolderDoContextMenu(KpxFolder folder, const KpxItem* items, int count, HMENU menu, const POINT* point,
                               int position, int* command) {
    return exported(
        [&]() -> HRESULT {
            // Set before the checks, so the caller finds -1 after every outcome except a choice
            // among its own entries.
            if (command) *command = -1;
            const auto shown = Folder::find(folder);
            if (!shown || !menu || !point) return E_INVALIDARG;
            const HWND parent = shown->context()->parentWindow;
            Holder<IContextMenu> commands;
            if (const HRESULT result = menuOf(*shown, items, count, commands); FAILED(result)) return result;

            // Must come before QueryContextMenu and live until the choice is evaluated. With three
            // entries of the host they become 1 to 3 and `first` is 4. The destructor restores
            // them on each return below.
            const MenuIds ids(menu);
            const UINT first = ids.nextFree();
            const HRESULT added = commands->QueryContextMenu(menu, UINT(position), first, lastMenuId, CMF_EXPLORE);
            if (FAILED(added)) return added;
            // The inner scope destroys the owner window before the command runs. TPM_RETURNCMD
            // makes TrackPopupMenu return the chosen ID instead of posting a message.
            const UINT chosen = [&] {
                const MenuOwner owner(parent);
                return UINT(TrackPopupMenu(menu, TPM_RIGHTBUTTON | TPM_RETURNCMD, point->x, point->y, owner.window));
            }();
            // Nothing was chosen. S_FALSE counts as success for FAILED, so the caller can tell
            // this from an error.
            if (chosen == 0) return S_FALSE;
            // Commands are invoked by their offset: ID 5 with `first` at 4 is command 1.
            if (chosen >= first) return commands->InvokeCommand(parent, chosen - first);
            if (!command) return E_FAIL;
            *command = int(ids.ownId(chosen));
            return S_OK;
        },
        E_FAIL);
}

// Runs a command without showing a menu. Verbs that nameOf doesn't list are run as "open".
HRESULT KpxFolderInvokeVerb(KpxFolder folder, const KpxItem* items, int count, int verb) {
    return exported(
        [&]() -> HRESULT {
            const auto shown = Folder::find(folder);
            if (!shown) return E_INVALIDARG;
            Holder<IContextMenu> commands;
            const HRESULT result = menuOf(*shown, items, count, commands);
            return FAILED(result) ? result : commands->InvokeVerb(shown->context()->parentWindow, nameOf(verb));
        },
        E_FAIL);
}
