// Commands for the focused item.
#include "KPX5Res_browser_ids.h"
#include "photo_browser/base/command_family.h"
#include "photo_browser/browser/browser_wnd.h"
#include "photo_browser/files/drag_files.h"

namespace ids = KPX5Res_ids;

namespace {
// After "Select all" there may be no focused item; then the first selected one is used.
KpxItem chosen(CBrowserWnd& browser) {
    return browser.GetFocusedItem() ? browser.GetFocusedItem() : browser.GetNextSelected(nullptr);
}

WindowCommand<CBrowserWnd> open(UINT id, bool inPlace) {
    return {.id = id,
            .run = [inPlace](CBrowserWnd& browser) { browser.OpenItem(chosen(browser), {.inPlace = inPlace}); },
            .canRun = [](CBrowserWnd& browser) { return browser.OpenItem(chosen(browser), {.queryOnly = true}); }};
}

const CommandFamily<CBrowserWnd> itemCommands{
    open(ids::OpenItem, true),
    open(ids::OpenItemElsewhere, false),
    {.id = ids::RenameItem,
     .run = &CBrowserWnd::BeginRename,
     .canRun = [](CBrowserWnd& browser) { return CanTakeAway(browser.GetFolder(), {chosen(browser)}); }},
};
} // namespace
