/*
 * Builds the caption's buttons from one table and lays them out for the current window width.
 * Create() must run first, because Update() needs the owner and the buttons it sets up. Update()
 * picks the wide or the narrow form by GetMinimumWidth(), then places one group from each edge.
 */
#include "photo_browser/shell/main_caption.h"

#include "KPX5Res_main_frame_ids.h"

namespace {
struct ButtonMenu {
    int type;
    int submenu = -1; // index in the caption's menu
    bool rightAligned = false;
};
// Indexed by the Index enum, so entry i must describe button i: Workspaces is 4, and entry 4 opens
// submenu 5.
constexpr ButtonMenu layout[] = {
    {TreeButton},        {ViewerButton},        {BrowsersButton, 2}, {EditorsButton, 3}, {WorkspacesButton, 5, true},
    {PreferencesButton}, {HelpButton, 8, true}, {MinimizeButton},    {MaximizeButton},   {CloseButton},
};
} // namespace

void MainCaption::Create(HWND window) {
    create(window, Count);
    for (size_t i = 0; i < Count; ++i) {
        buttons[i].Create(owner, layout[i].type);
        buttons[i].SetMenu(layout[i].submenu == -1 ? -1 : KPX5Res_ids::CaptionMenu, layout[i].submenu, owner);
        buttons[i].SetRightAligned(layout[i].rightAligned);
    }
}

int MainCaption::GetMinimumWidth() const {
    int width = GetSkinElement(SkinMainMenuStartX) + GetSkinElement(SkinMainCloseOffsetX);
    for (size_t i = 0; i < Count; ++i) {
        // Measures a temporary button of the type in the table, since Update() may have given the
        // real one another type.
        CCaptionButton button;
        button.SetType(layout[i].type);
        width += button.GetImageSize().cx;
    }
    return width;
}

int MainCaption::GetNarrowWidth() const {
    int width = GetSkinElement(SkinMainMenuStartX) + GetSkinElement(SkinMainCloseOffsetX) + 3;
    for (int type : {MainMenuButton, MinimizeButton, MaximizeButton, CloseButton}) {
        CCaptionButton button;
        button.SetType(type);
        width += button.GetImageSize().cx;
    }
    return width;
}

void MainCaption::Update(int width, bool maximized) {
    const bool narrow = width < GetMinimumWidth();
    buttons[Tree].SetType(narrow ? MainMenuButton : TreeButton);
    buttons[Tree].SetMenu(narrow ? KPX5Res_ids::CaptionMenu : -1, -1, owner);
    for (size_t i = Viewer; i <= Help; ++i)
        buttons[i].SetVisible(!narrow);
    buttons[Maximize].SetType(maximized ? RestoreButton : MaximizeButton);

    int x = width - GetSkinElement(SkinMainCloseOffsetX);
    // Stops when i reaches 3, so the unsigned index doesn't wrap. Hidden buttons are placed too,
    // but after the visible ones, so they leave no gap.
    for (size_t i = Close; i >= Workspaces; --i) {
        x -= buttons[i].GetImageSize().cx;
        place(buttons[i], x, GetSkinElement(SkinMainTop));
    }
    x = GetSkinElement(SkinMainMenuStartX);
    for (size_t i = Tree; i <= Editors; ++i) {
        place(buttons[i], x, GetSkinElement(SkinMainTop));
        x = buttons[i].GetRect().right;
    }
    makeTooltips();
}
