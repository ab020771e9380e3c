/*
 * Sets up, arranges and labels the buttons of a gallery caption from a table with one entry for
 * each kind of gallery. Create() puts the menu buttons first and four window buttons behind them,
 * so menuCount is the index where the second group starts. SetMenus() connects the menus with a
 * pane, and Update() decides which buttons are visible and places them. DrawText() reads a
 * position that Update() has set, so it has to run afterwards.
 */
#include "photo_browser/docking/gallery_caption.h"

#include "KPX5Res_browser_ids.h"
#include "KPX5Res_editor_ids.h"
#include "KPX5Res_folders_ids.h"
#include "KPX5Res_main_frame_ids.h"
#include "KPX5Res_viewer_ids.h"
#include "interface/lines_and_frames.h"
#include "photo_browser/base/application.h"
#include "platform/classes/device_contexts.h"
#include "platform/graphics/scale.h"
#include "platform/graphics/text.h"

namespace {
constexpr int modeGap = 5;   // distance between the mode menu and the buttons
constexpr int textSpace = 3; // space behind a shortened name

struct CaptionKind {
    UINT text;
    int menu;                     // resource id
    std::vector<int> buttons;     // one for each submenu
    int narrow = NoCaptionButton; // the button that contains all menus if the caption is narrow
};
// A kind without a case of its own gets the editor's entry, even None, which a caption has until
// Create(). Thus hasModes() is false before that, and ShowMode() returns without touching a
// button.
const CaptionKind& captionOf(GalleryKind kind) {
    static const CaptionKind tree{KPX5Res_ids::FoldersCaption, KPX5Res_ids::FolderModeMenu, {TreeModeButton}},
        preview{KPX5Res_ids::ViewerCaption, KPX5Res_ids::ViewerPageMenu, {ViewerModeButton}},
        browser{KPX5Res_ids::BrowserCaption,
                KPX5Res_ids::BrowserMenu,
                {BrowserMenu0, BrowserMenu1, BrowserMenu2, BrowserMenu3},
                BrowserMenuButton},
        editor{KPX5Res_ids::EditorCaption,
               KPX5Res_ids::EditorMenu,
               {EditorMenu0, EditorMenu1, EditorMenu2},
               EditorMenuButton};
    switch (kind) {
    case GalleryKind::Tree: return tree;
    case GalleryKind::Preview: return preview;
    case GalleryKind::Browser: return browser;
    default: return editor;
    }
}
bool hasModes(GalleryKind kind) { return captionOf(kind).narrow == NoCaptionButton; }
} // namespace

std::string GetKindCaption(GalleryKind kind) { return GetAppText(captionOf(kind).text); }

void GalleryCaption::Create(HWND gallery, GalleryKind newKind) {
    kind = newKind;
    text = GetKindCaption(kind);
    menuCount = captionOf(kind).buttons.size();
    create(gallery, menuCount + 4);
    for (size_t i = 0; i < menuCount; ++i)
        buttons[i].Create(owner, captionOf(kind).buttons[i]);
    size_t next = menuCount;
    // Update() relies on this order. A browser has four menu buttons, so these become buttons 4 to
    // 7.
    for (const int type : {FloatButton, GalleryMinimizeButton, GalleryMaximizeButton, GalleryCloseButton})
        buttons[next++].Create(owner, type);
}

void GalleryCaption::SetMenus(HWND window) {
    pane = window;
    chooseMenus();
}

bool GalleryCaption::ShowMode() { return hasModes(kind) && buttons[0].SelectCheckedItem(); }

bool GalleryCaption::OpenMenus() {
    if (!menuCount || !buttons[0].HasMenu()) return false;
    buttons[0].OpenAllMenus(CWindowDC(owner));
    return true;
}

// Hidden buttons are skipped, so a narrow caption only responds to the letter of its single menu
// button.
bool GalleryCaption::OpenMenu(int letter) {
    for (size_t i = 0; i < menuCount; ++i)
        if (buttons[i].IsVisible() && buttons[i].HasMenu() && buttons[i].GetLetter() == letter)
            return buttons[i].OpenMenu(CWindowDC(owner)), true;
    return false;
}

void GalleryCaption::SetText(const std::string& newText) { text = newText; }

// ---- layout ---------------------------------------------------------------------------------------------------------

int GalleryCaption::textWidth() const {
    const CClientDC dc(nullptr);
    // This has to be the font that DrawText() selects, or the menus would not start where the name
    // ends.
    const Selected font(dc, GetInterfaceFont());
    SIZE size;
    GetTextExtentPoint(dc, text, &size);
    return size.cx;
}

int GalleryCaption::GetMinimumWidth() const {
    int width = GetSkinElement(SkinCaptionTextOffsetX) + GetSkinElement(SkinGalleryMenuOffset) + textWidth() +
                GetSkinElement(SkinGalleryCloseOffsetX);
    // Measures temporary buttons of the separate types, because in a narrow caption the real ones
    // are hidden or have the combined type. Otherwise the result would depend on the current
    // state.
    for (const int type : captionOf(kind).buttons) {
        CCaptionButton button;
        button.SetType(type);
        width += button.GetImageSize().cx;
    }
    for (size_t i = menuCount; i < buttons.size(); ++i)
        width += widthOf(buttons[i]);
    return width;
}

void GalleryCaption::chooseMenus() {
    const CaptionKind& look = captionOf(kind);
    for (size_t i = 0; i < menuCount; ++i) {
        const int type = narrow ? look.narrow : look.buttons[i];
        if (buttons[i].GetType() != type) buttons[i].SetType(type);
        buttons[i].SetVisible((!narrow || i == 0) && !buttons[i].GetShownText().empty());
        // The index -1 stands for the whole menu, which a mode button and the single button of a
        // narrow caption contain.
        buttons[i].SetMenu(pane ? look.menu : -1, narrow || hasModes(kind) ? -1 : int(i), pane);
    }
}

void GalleryCaption::Update(const State& state) {
    dockButton().SetType(state.docked ? FloatButton : DockButton);
    dockButton().SetVisible(state.canDock);
    buttons[menuCount + 1].SetVisible(!state.docked);
    buttons[menuCount + 2].SetVisible(!state.docked);
    buttons[menuCount + 2].SetType(state.maximized ? GalleryRestoreButton : GalleryMaximizeButton);
    // Has to follow the visibility changes above, since the minimum includes only visible window
    // buttons. If it is 300, a width of 300 keeps separate menus and 299 combines them.
    narrow = !hasModes(kind) && state.width < GetMinimumWidth();
    chooseMenus();

    const int height = GetSkinElement(SkinGalleryTop);
    int x = state.width - GetSkinElement(SkinGalleryCloseOffsetX);
    // Goes from right to left, and hidden buttons take no space. With a width of 300, an offset of
    // 4 and buttons 20 wide, a docked gallery gets its close button at 276 and its dock button at
    // 256.
    for (size_t i = buttons.size(); i-- > menuCount;) {
        x -= widthOf(buttons[i]);
        place(buttons[i], x, height);
    }
    if (hasModes(kind)) {
        place(buttons[0], x - px(modeGap) - widthOf(buttons[0]), height);
    } else {
        x = GetSkinElement(SkinCaptionTextOffsetX) + GetSkinElement(SkinGalleryMenuOffset) + textWidth();
        for (size_t i = 0; i < menuCount; ++i) {
            place(buttons[i], x, height);
            x += widthOf(buttons[i]);
        }
    }
    makeTooltips();
}

void GalleryCaption::DrawText(HDC dc, bool active) const {
    const SavedState saved(dc);
    SelectObject(dc, GetInterfaceFont());
    SetBkMode(dc, TRANSPARENT);
    SetTextColor(dc, GetSysColor(active ? COLOR_CAPTIONTEXT : COLOR_INACTIVECAPTIONTEXT));
    const int left = GetSkinElement(SkinCaptionTextOffsetX);
    std::string shown = text;
    // Only a mode button can get in the way of a long name; other menus start behind the name and
    // move with it.
    if (hasModes(kind)) DrawTextEllipsis(dc, shown, buttons[0].GetRect().left - left - px(textSpace));
    SIZE size;
    GetTextExtentPoint(dc, shown, &size);
    // Adding 1 puts an odd pixel above the text: a height of 25 and a text of 14 give 6, not 5.
    TextOut(dc, left, (GetSkinElement(SkinGalleryTop) - size.cy + 1) / 2, shown);
}
