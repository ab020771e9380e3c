/*
 * Shows a menu of placeholders at a point or beside a button and returns the chosen one, or
 * nothing if the menu was closed without a choice. The variants differ in where menu and position
 * come from; all end in ask().
 */
#include "photo_browser/filters/placeholder_menu.h"

#include "platform/classes/gdi_objects.h"
#include "platform/classes/win_app.h"
#include "platform/windows/menu.h"
#include "platform/windows/resources.h"
#include "platform/windows/window.h"

namespace {
std::optional<ChosenPlaceholder> ask(HMENU items, HWND owner, POINT screen) {
    // TPM_RETURNCMD makes the call return the id of the item, 0 if none was chosen, and the owner
    // gets no command message.
    const auto chosen =
        UINT(TrackPopupMenu(items, TPM_RETURNCMD | TPM_NONOTIFY | TPM_RIGHTBUTTON, screen.x, screen.y, owner));
    if (!chosen) return {};
    const std::string text = GetMenuString(items, chosen, MF_BYCOMMAND);
    // The placeholder is what follows the last tab: "Width\t{w}" would give "{w}". An item without
    // a tab gives an empty text.
    const size_t tab = text.rfind('\t');
    return ChosenPlaceholder{tab == std::string::npos ? "" : text.substr(tab + 1),
                             GetMenuItemID(items, GetMenuItemCount(items) - 1) == chosen, chosen};
}
} // namespace

std::optional<ChosenPlaceholder> AskPlaceholder(UINT menuId, HWND owner, POINT screen) {
    // Has to live until ask() returns, because the submenu is destroyed together with it.
    const CMenu menu = LoadMenu(GetResourceModule(), menuId);
    return ask(GetSubMenu(menu, 0), owner, screen);
}

std::optional<ChosenPlaceholder> AskPlaceholder(HMENU items, HWND button) {
    const RECT place = GetWindowRect(button);
    return ask(items, GetParent(button), {place.right, place.top - 1});
}

std::optional<ChosenPlaceholder> AskPlaceholder(UINT menuId, HWND button) {
    const CMenu menu = LoadMenu(GetResourceModule(), menuId);
    return AskPlaceholder(GetSubMenu(menu, 0), button);
}
