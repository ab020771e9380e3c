// Commands for the display of items: as thumbnails or in a list, with or without names.
#include "KPX5Res_browser_ids.h"
#include "KPX5Res_command_bars_ids.h"
#include "photo_browser/base/command_family.h"
#include "photo_browser/browser/browser_wnd.h"

using namespace KPX5Res_ids;

namespace {
// One of several exclusive modes: isChosen compares with the browser's current mode, so exactly
// the entry for that mode is marked, however it was set.
WindowCommand<CBrowserWnd> showAs(UINT id, ListMode mode) {
    return {.id = id,
            .run = [mode](CBrowserWnd& browser) { browser.SetListMode(mode); },
            .isChosen = [mode](CBrowserWnd& browser) { return browser.GetListMode() == mode; }};
}

void showNextMode(CBrowserWnd& browser) {
    // Goes through the modes from 0 to ThumbnailMode and then starts again: after ThumbnailMode
    // the remainder is 0. A mode numbered above ThumbnailMode would never be reached here.
    browser.SetListMode((browser.GetListMode() + 1) % (ThumbnailMode + 1));
    SetFocus(browser);
}

// ShowFileNames is a switch, not one of the exclusive modes: run inverts the state that isChecked
// reports, and canRun allows it only among thumbnails.
const CommandFamily<CBrowserWnd> viewCommands{
    showAs(ShowIcons, IconMode),
    showAs(ShowSmallIcons, SmallIconMode),
    showAs(ShowList, PlainListMode),
    showAs(ShowDetails, ReportMode),
    showAs(ShowThumbnails, ThumbnailMode),
    {.id = NextListMode, .run = showNextMode},
    {.id = ShowFileNames,
     .run = [](CBrowserWnd& browser) { browser.SetShowFilenames(!browser.AreFilenamesShown()); },
     .canRun = [](CBrowserWnd& browser) { return browser.GetListMode() == ThumbnailMode; },
     .isChecked = &CBrowserWnd::AreFilenamesShown},
};
} // namespace
