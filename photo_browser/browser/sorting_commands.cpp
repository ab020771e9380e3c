// Commands for the order of items.
#include <algorithm>
#include <array>
#include <cstdlib>

#include "KPX5Res_browser_ids.h"
#include "KPX5Res_command_bars_ids.h"
#include "browser_core/folders.h"
#include "photo_browser/base/command_family.h"
#include "photo_browser/base/message_boxes.h"
#include "photo_browser/browser/browser_wnd.h"

using namespace KPX5Res_ids;

namespace {
// The browser keeps key and direction in a single number: its absolute value is the key, and a
// negative sign means downwards. So -KpxSortSize sorts by size, downwards.
enum class Direction { Upwards, Downwards };

int keyOf(const CBrowserWnd& browser) { return std::abs(browser.GetSortOrder()); }
Direction directionOf(const CBrowserWnd& browser) {
    return browser.GetSortOrder() < 0 ? Direction::Downwards : Direction::Upwards;
}
void sort(CBrowserWnd& browser, int key, Direction direction) {
    browser.SetSortOrder(direction == Direction::Downwards ? -key : key);
}

// Changes the key and keeps the direction: from -KpxSortSize, choosing the extension leads to
// -KpxSortExtension.
WindowCommand<CBrowserWnd> sortBy(UINT id, KpxSortKey key) {
    return {.id = id,
            .run = [key](CBrowserWnd& browser) { sort(browser, key, directionOf(browser)); },
            .isChosen = [key](CBrowserWnd& browser) { return keyOf(browser) == key; }};
}

// An order arranged by hand has no direction.
WindowCommand<CBrowserWnd> sortTowards(UINT id, Direction direction) {
    // The counterpart of sortBy(): keeps the key and changes only the sign.
    return {.id = id,
            .run = [direction](CBrowserWnd& browser) { sort(browser, keyOf(browser), direction); },
            .canRun = [](CBrowserWnd& browser) { return keyOf(browser) != KpxSortUser; },
            .isChosen = [direction](CBrowserWnd& browser) { return directionOf(browser) == direction; }};
}

void useNextKey(CBrowserWnd& browser) {
    // Without KpxSortName: after a whole round, "Bild 10" would unnoticed be in front of "Bild 2".
    constexpr std::array cycle{KpxSortNatural, KpxSortSize, KpxSortExtension, KpxSortType, KpxSortWritten, KpxSortUser};
    // A key that isn't in the cycle, such as KpxSortName, gives end() and continues with the first
    // entry, as does the last one, KpxSortUser. The test for end() must come first, since now + 1
    // would be invalid there.
    const auto now = std::ranges::find(cycle, keyOf(browser));
    sort(browser, now == cycle.end() || now + 1 == cycle.end() ? cycle.front() : now[1], directionOf(browser));
    SetFocus(browser);
}

void forgetOwnOrder(CBrowserWnd& browser) {
    // "No" is the default button, so pressing Enter by habit doesn't discard the order.
    if (AppMessageBoxId(browser, ForgetOrderQuestion, MB_YESNO | MB_ICONQUESTION | MB_DEFBUTTON2) != IDYES) return;
    // Changes to the natural order first, so that the list no longer depends on the positions that
    // are then reset. The direction is kept.
    sort(browser, KpxSortNatural, directionOf(browser));
    KpxFolderResetSortIndex(browser.GetFolder());
}

// Sorting by plain names can be chosen only by its own command, since NextSortKey passes it over.
const CommandFamily<CBrowserWnd> sortingCommands{
    sortBy(SortByName, KpxSortName),
    sortBy(SortBySize, KpxSortSize),
    sortBy(SortByExtension, KpxSortExtension),
    sortBy(SortByType, KpxSortType),
    sortBy(SortByChange, KpxSortWritten),
    sortBy(SortByHand, KpxSortUser),
    sortBy(SortNaturally, KpxSortNatural),
    sortTowards(SortUpwards, Direction::Upwards),
    sortTowards(SortDownwards, Direction::Downwards),
    {.id = NextSortKey, .run = useNextKey},
    {.id = ForgetOwnOrder,
     .run = forgetOwnOrder,
     .canRun = [](CBrowserWnd& browser) { return keyOf(browser) == KpxSortUser; }},
};
} // namespace
