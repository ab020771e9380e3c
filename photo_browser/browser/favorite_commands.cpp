// Commands for favourite folders.
#include "KPX5Res_browser_ids.h"
#include "KPX5Res_command_bars_ids.h"
#include "KPX5Res_favorites_ids.h"
#include "interface/modal_state.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/command_family.h"
#include "photo_browser/base/message_boxes.h"
#include "photo_browser/browser/browser_commands.h"
#include "photo_browser/browser/browser_wnd.h"
#include "photo_browser/shell/favorite_dialogs.h"
#include "platform/windows/format_text.h"

namespace ids = KPX5Res_ids;

namespace {
void organise(CBrowserWnd& browser) {
    // Lasts until the function returns, so it covers the whole time the dialog is open.
    const ModalScope modal(browser);
    CFavoritesDialog(browser).DoModal();
}

// Needs a folder path that isn't empty: the command's canRun and addFirstOrOrganise() both check
// this first.
void add(CBrowserWnd& browser) {
    const ModalScope modal(browser);
    CFavoriteEditDialog(browser, browser.GetFolderPath()).DoModal();
}

// Without favourites there is nothing to organise, so adds the current folder.
void addFirstOrOrganise(CBrowserWnd& browser) {
    // With no favourites and no folder path either, there is nothing to add, so the organising
    // dialog opens with an empty list.
    const bool isFirst = CFavoritesList::shared().empty() && !browser.GetFolderPath().empty();
    browser.TakeKeys(); // from the button, which would get them back after the dialog
    isFirst ? add(browser) : organise(browser);
}

// The index counts from zero and may lie past the end of the list, since commands exist for the
// whole id range however few favourites there are.
void open(CBrowserWnd& browser, size_t index) {
    const auto* favorite = CFavoritesList::shared().at(index);
    if (!favorite) return;
    const std::string path = favorite->item.path; // a copy, since the list may change while the folder is opened
    // A failed opening is reported only if the browser isn't searching.
    if (!browser.OpenPath(path, {}, true) && !browser.IsSearching())
        AppMessageBox(browser, formatText(GetAppText(ids::FavoriteNotFound), {path}));
}

std::vector<WindowCommand<CBrowserWnd>> commands() {
    std::vector<WindowCommand<CBrowserWnd>> all{
        {.id = ids::AddFavourite,
         .run = add,
         .canRun = [](CBrowserWnd& browser) { return !browser.GetFolderPath().empty(); }},
        {.id = ids::OrganiseFavourites,
         .run = organise,
         .canRun = [](CBrowserWnd&) { return !CFavoritesList::shared().empty(); }},
        {.id = ids::ShowFavourites, .run = addFirstOrOrganise},
    };
    // Both ends of the range get a command: ids 100 to 109 would give i from 0 to 9. Each handler
    // captures i by value, since the loop is over when it runs.
    for (UINT i = 0; i <= LastFavorite - FirstFavorite; ++i)
        all.push_back({.id = FirstFavorite + i, .run = [i](CBrowserWnd& browser) { open(browser, i); }});
    return all;
}
const CommandFamily<CBrowserWnd> favoriteCommands{commands()};
} // namespace
