// Commands for searches, and for the filter of a browser.
#include "KPX5Res_browser_ids.h"
#include "KPX5Res_command_bars_ids.h"
#include "interface/modal_state.h"
#include "photo_browser/base/command_family.h"
#include "photo_browser/browser/browser_commands.h"
#include "photo_browser/browser/browser_wnd.h"
#include "photo_browser/search/search_sheet.h"

namespace ids = KPX5Res_ids;

namespace {
void search(CBrowserWnd& browser) { browser.GetSearch().AskAndStart(); }

// Runs as a switch: the command is checked during a search, and choosing it then leaves the search
// without asking anything.
void searchOrStop(CBrowserWnd& browser) { browser.IsSearching() ? browser.GetSearch().Leave() : search(browser); }

// Does one thing at a time: during a search, the selection isn't cleared here, and a second call
// is needed for that.
void endSearchOrSelectNone(CBrowserWnd& browser) {
    browser.IsSearching() ? browser.GetSearch().Leave() : browser.DeselectAll();
}

bool isFiltered(CBrowserWnd& browser) { return browser.GetFilter().AsksAnything(); }

void editFilter(CBrowserWnd& browser) {
    // The sheet works on a copy, so cancelling it leaves the browser's filter as it was.
    SearchQuestion filter = browser.GetFilter();
    {
        // The block ends the sheet and then the modal state before the filter is applied.
        const ModalScope modal(browser);
        CSearchSheet sheet(browser, filter, nullptr, browser.GetContext());
        if (sheet.DoModal() != IDOK) return;
    }
    browser.SetFilter(filter);
}

// An existing filter is replaced with an empty question, without opening the sheet.
void filterOrClear(CBrowserWnd& browser) { isFiltered(browser) ? browser.SetFilter({}) : editFilter(browser); }

const CommandFamily<CBrowserWnd> searchCommands{
    {.id = ids::SearchFiles, .run = search},
    {.id = ids::SearchOrStop, .run = searchOrStop, .isChecked = &CBrowserWnd::IsSearching},
    {.id = EndSearchOrSelectNone, .run = endSearchOrSelectNone},
    {.id = ids::FilterItems, .run = editFilter},
    {.id = ids::FilterOrClear, .run = filterOrClear, .isChecked = isFiltered},
};
} // namespace
