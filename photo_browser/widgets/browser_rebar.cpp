/*
 * Builds a rebar from a toolbar and a folder box. The constructor only makes the objects of the
 * drop-down buttons; Create() makes the windows, lays each of these buttons over the toolbar
 * button with the same command and then loads the stored layout. GetDropDownButton() finds them
 * again by command.
 */
#include "photo_browser/widgets/browser_rebar.h"

#include "KPX5Res_command_bars_ids.h"
#include "photo_browser/widgets/tool_pictures.h"
#include "platform/graphics/scale.h"

namespace {
constexpr int foldersId = 20094;

std::unique_ptr<CDropDownButton> dropDown(UINT picture) { return std::make_unique<CDropDownButton>(picture); }
} // namespace

CBrowserReBar::CBrowserReBar()
    : CPersistentReBar("Rebars\\BrowserRebar")
    , dropDowns{{{KPX5Res_ids::GoBack, dropDown(BackPicture)},
                 {KPX5Res_ids::GoForward, dropDown(ForwardPicture)},
                 {KPX5Res_ids::ShowFavourites, dropDown(FavoritesPicture)},
                 {KPX5Res_ids::NextListMode, dropDown(ViewPicture)},
                 {KPX5Res_ids::NextSortKey, dropDown(SortPicture)}}} {}

bool CBrowserReBar::Create(const RECT& place, HWND owner, int id) {
    if (!CPersistentReBar::Create(place, owner, id)) return false;
    toolbar.Create(*this, owner, KPX5Res_ids::BrowserToolbar);
    ReloadImages();
    for (const DropDown& each : dropDowns) {
        const int width = CDropDownButton::GetWidth();
        // Taken from the toolbar button beneath, so the control fills its height.
        const int height = int(toolbar.GetItemRect(toolbar.CommandToIndex(each.command)).height());
        each.button->Create(toolbar, each.command, {0, 0, width, height});
        toolbar.PlaceControl(*each.button, each.command, width);
    }
    InsertToolBar(toolbar, 1, px(436), px(436));

    folders.CWnd::Create(owner, foldersId, {0, 0, px(200), px(350)}, WS_CHILD);
    InsertChild(folders, 2, px(200), px(400));
    // Comes last because the stored layout can only arrange bands that have been inserted.
    LoadLayout();
    return true;
}

// Only for the toolbar's own buttons: the five drop-down buttons load their pictures themselves.
void CBrowserReBar::ReloadImages() {
    // Emptied first, or a repeated call would append a second set. The order below matters, as
    // buttons without a control take the pictures in turn.
    toolbar.ResetImages();
    for (const UINT picture : {UpPicture, SearchPicture, FilterPicture, DescriptionPicture, RotateLeftPicture,
                               RotateRightPicture, ConvertPicture, ExposurePicture, ImprovePicture, SlideShowPicture})
        toolbar.AddImage(picture);
}

CDropDownButton& CBrowserReBar::GetDropDownButton(UINT command) {
    for (const DropDown& each : dropDowns)
        if (each.command == command) return *each.button;
    // An unknown command isn't reported: the caller gets the first button, that of GoBack.
    return *dropDowns.front().button;
}
