// For the item that has the focus.
#include "KPX5Res_browser_ids.h"
#include "photo_browser/base/command_family.h"
#include "photo_browser/browser/browser_wnd.h"
#include "photo_browser/files/drag_files.h"

namespace ids = KPX5Res_ids;

namespace {
WindowCommand<CBrowserWnd> open(UINT id, bool inPlace) {
    return {
        .id = id,
        .run = [inPlace](CBrowserWnd& browser) { browser.OpenItem(browser.GetFocusedItem(), {.inPlace = inPlace}); },
        .canRun = [](CBrowserWnd& browser) { return browser.OpenItem(browser.GetFocusedItem(), {.queryOnly = true}); }};
}

const CommandFamily<CBrowserWnd> itemCommands{
    open(ids::OpenItem, true),
    open(ids::OpenItemElsewhere, false),
    {.id = ids::RenameItem,
     .run = &CBrowserWnd::BeginRename,
     .canRun = [](CBrowserWnd& browser) { return CanTakeAway(browser.GetFolder(), {browser.GetFocusedItem()}); }},
};
} // namespace
