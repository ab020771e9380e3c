/*
 * Lists the browser's keyboard shortcuts: a fixed table of keys, followed by those that
 * MenuShortcuts gives for the browser's menu. A command may have several keys, as GoUp has
 * Backspace and Alt+Up.
 */
#include "photo_browser/browser/browser_commands.h"

#include "KPX5Res_browser_ids.h"
#include "KPX5Res_command_bars_ids.h"

using namespace KPX5Res_ids;

std::vector<Shortcut> BrowserShortcuts() {
    const std::vector<Shortcut> besideMenu = {
        {EndSearchOrSelectNone, VK_ESCAPE},     {InvertSelection, VK_MULTIPLY},
        {CopyItems, VK_INSERT, ControlKey},     {PasteItems, VK_INSERT, ShiftKey},
        {KPX5Res_ids::GoUp, VK_BACK},           {KPX5Res_ids::GoUp, VK_UP, AltKey},
        {KPX5Res_ids::GoBack, VK_LEFT, AltKey}, {KPX5Res_ids::GoForward, VK_RIGHT, AltKey},
    };
    return besideMenu + MenuShortcuts(BrowserMenu);
}
