/*
 * Shows the menu of placeholders at a button until the user picks one or cancels. The item on top
 * doesn't end the choice: it switches between capitals and small letters, and the menu opens
 * again. The caller owns that state, so its next call starts with the letters used last.
 */
#include "photo_browser/publishing/tag_menu.h"

#include "KPX5Res_conversion_steps_ids.h"
#include "KPX5Res_gallery_wizard_ids.h"
#include "photo_browser/base/application.h"
#include "platform/base/text.h"
#include "platform/classes/gdi_objects.h"
#include "platform/classes/win_app.h"
#include "platform/windows/resources.h"

namespace ids = KPX5Res_ids;

namespace {
// The item keeps this command under both of its labels, so one comparison recognises it.
constexpr UINT switchCase = ids::TagsOfSecondPicture;

void lowerTags(HMENU items) {
    for (int i = 0; i < GetMenuItemCount(items); ++i) {
        MenuItem item;
        // The placeholder follows the tab in an item's text. Only that part gets small letters:
        // "Width\tW" becomes "Width\tw". Items without a tab stay as they are.
        const size_t tab = GetMenuItem(items, UINT(i), MF_BYPOSITION, &item) ? item.text.find('\t') : item.text.npos;
        if (tab == item.text.npos) continue;
        item.text = item.text.substr(0, tab) + lowerText(item.text.substr(tab));
        SetMenuItem(items, UINT(i), MF_BYPOSITION, item);
    }
}
} // namespace

std::optional<ChosenPlaceholder> AskTag(HWND button, bool& lowerCase) {
    for (;;) {
        // Loaded anew in each round, because the last round has changed the items and added two.
        const CMenu menu = LoadMenu(GetResourceModule(), ids::PictureTextMenu);
        const HMENU items = GetSubMenu(menu, 0);
        if (lowerCase) lowerTags(items);
        InsertMenu(items, 0, MF_BYPOSITION, switchCase,
                   GetAppText(lowerCase ? ids::TagsOfFirstPicture : ids::TagsOfSecondPicture));
        InsertMenu(items, 1, MF_BYPOSITION | MF_SEPARATOR, 0);
        const auto chosen = AskPlaceholder(items, button);
        if (!chosen || chosen->id != switchCase) return chosen;
        lowerCase = !lowerCase;
    }
}
