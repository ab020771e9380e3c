// Commands that open other folders.
#include "KPX5Res_command_bars_ids.h"
#include "photo_browser/base/command_family.h"
#include "photo_browser/browser/browser_wnd.h"

namespace ids = KPX5Res_ids;

namespace {
// Back and forward can run while the history has at least one entry in that direction; a count of
// 0 turns them off. For going up, GoUp() itself is asked with true, and its result decides.
const CommandFamily<CBrowserWnd> goingCommands{
    {.id = ids::GoBack,
     .run = [](CBrowserWnd& browser) { browser.GoBack(); },
     .canRun = [](CBrowserWnd& browser) { return browser.GetHistory().GetBackCount() > 0; }},
    {.id = ids::GoForward,
     .run = [](CBrowserWnd& browser) { browser.GoForward(); },
     .canRun = [](CBrowserWnd& browser) { return browser.GetHistory().GetForwardCount() > 0; }},
    {.id = ids::GoUp,
     .run = [](CBrowserWnd& browser) { browser.GoUp(); },
     .canRun = [](CBrowserWnd& browser) { return browser.GoUp(true); }},
};
} // namespace
