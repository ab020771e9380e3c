/*
 * Draws one caption button and runs its menu or posts its command. The type decides where the text
 * comes from: the table below gives a tooltip title and a command, while the types after it show a
 * name taken from a menu resource. An empty caption means that the skin's picture is drawn instead
 * of text. Clicks and keyboard access meet in runMenu(), which tracks the popup, redraws the
 * button and sends the choice to the command window; buttons without a menu wait for
 * PostCommand().
 */
#include "photo_browser/widgets/caption_button.h"

#include <algorithm>
#include <cctype>

#include "KPX5Res_browser_ids.h"
#include "KPX5Res_editor_ids.h"
#include "KPX5Res_folders_ids.h"
#include "KPX5Res_main_frame_ids.h"
#include "KPX5Res_viewer_ids.h"
#include "interface/own_messages.h"
#include "photo_browser/base/app_context.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/main_frame_services.h"
#include "photo_browser/base/menu_updates.h"
#include "platform/classes/cmd_ui.h"
#include "platform/classes/device_contexts.h"
#include "platform/classes/win_app.h"
#include "platform/windows/resources.h"

namespace {
struct ButtonKind {
    UINT title = 0;   // resource id of the text
    UINT command = 0; // command sent to the owner
};
// Indexed by CaptionButtonType, so the order must match that enum: entry 3 belongs to
// BrowsersButton, entry 17 to GalleryCloseButton. A command of 0 means that a click posts nothing.
constexpr ButtonKind kinds[] = {
    {KPX5Res_ids::MenuCaption, 0},
    {KPX5Res_ids::FoldersCaption, KPX5Res_ids::ToggleTree},
    {KPX5Res_ids::ViewerCaption, KPX5Res_ids::ToggleViewer},
    {KPX5Res_ids::BrowserCaption, KPX5Res_ids::NewBrowser},
    {KPX5Res_ids::EditorCaption, KPX5Res_ids::NewEditor},
    {KPX5Res_ids::WorkspacesCaption, 0},
    {KPX5Res_ids::PreferencesCaption, KPX5Res_ids::ShowPreferences},
    {KPX5Res_ids::HelpCaption, 0},
    {KPX5Res_ids::MinimiseTip, MinimizeCommand},
    {KPX5Res_ids::MaximiseTip, MaximizeCommand},
    {KPX5Res_ids::RestoreTip, MaximizeCommand},
    {KPX5Res_ids::CloseTip, WM_CLOSE},
    {KPX5Res_ids::DockTip, ToggleDockCommand},
    {KPX5Res_ids::FloatTip, ToggleDockCommand},
    {KPX5Res_ids::MinimiseTip, MinimizeCommand},
    {KPX5Res_ids::MaximiseTip, MaximizeCommand},
    {KPX5Res_ids::RestoreTip, MaximizeCommand},
    {KPX5Res_ids::CloseTip, WM_CLOSE},
};

// Converts "&File\tAlt" to "File".
std::string plainLabel(std::string text) {
    // Without a tab, find() returns npos, the largest size_t, so min() keeps the whole text.
    text.resize(std::min(text.size(), text.find('\t')));
    // The step after erasing skips the character behind the sign, so "A&&B" keeps one sign and
    // becomes "A&B".
    for (size_t at = 0; (at = text.find('&', at)) != std::string::npos; ++at)
        text.erase(at, 1);
    return text;
}

std::string labelInMenu(UINT menu, int position) {
    const CMenu all = LoadMenu(GetResourceModule(), menu);
    return GetMenuString(GetSubMenu(all, 0), UINT(position), MF_BYPOSITION);
}

// Returns the key code of the access key, or 0 if there is none.
int underlinedLetter(const std::string& label) {
    const size_t sign = label.find('&');
    // For letters and digits, the upper-case character equals the virtual key code: "&File" gives
    // 'F', which is 70. A sign at the very end counts as no key.
    return sign != std::string::npos && sign + 1 < label.size() ? std::toupper(uint8_t(label[sign + 1])) : 0;
}

CSkin& skin() {
    // Stands in while the application has no skin, so that callers needn't test for null.
    static CSkin none;
    return GetAppSkin() ? *GetAppSkin() : none;
}
} // namespace

void CCaptionButton::Create(HWND window, int newType, bool isVisible) {
    owner = window;
    visible = isVisible;
    SetType(newType);
}

void CCaptionButton::SetType(int newType) {
    // Otherwise runMenu() could match a command of the new menu with a label of the old type.
    if (newType != type) items.clear();
    type = newType;
    buildCaption();
}

void CCaptionButton::buildCaption() {
    const auto nameMenu = [this](UINT menu, int position) {
        const std::string label = labelInMenu(menu, position);
        caption = plainLabel(label);
        letter = underlinedLetter(label);
        // A button that stood for the whole menu has submenu -1; when it turns into the first menu
        // name, it must open popup 0 again. Other positions keep what SetMenu() gave them.
        if (position == 0) submenu = 0;
    };
    letter = 0;
    if (type >= 0 && type < int(std::size(kinds))) {
        title = GetAppText(kinds[type].title);
    } else if (type == BrowserMenuButton || type == EditorMenuButton) {
        caption = GetAppText(kinds[MainMenuButton].title);
        submenu = -1;
    } else if (type >= BrowserMenu0 && type <= BrowserMenu3) {
        nameMenu(KPX5Res_ids::BrowserMenu, type - BrowserMenu0);
    } else if (type >= EditorMenu0 && type <= EditorMenu2) {
        nameMenu(KPX5Res_ids::EditorMenu, type - EditorMenu0);
    } else if (type == TreeModeButton || type == ViewerModeButton) {
        loadItems(type == TreeModeButton ? KPX5Res_ids::FolderModeMenu : KPX5Res_ids::ViewerPageMenu);
    }
}

void CCaptionButton::loadItems(UINT menu) {
    const CMenu all = LoadMenu(GetResourceModule(), menu);
    const HMENU popup = GetSubMenu(all, 0);
    items.clear();
    // Takes in each entry, even separators, since SelectCheckedItem() uses an index into items as
    // the position in the popup.
    for (int i = 0; i < GetMenuItemCount(popup); ++i)
        items.push_back({plainLabel(GetMenuString(popup, UINT(i), MF_BYPOSITION)), UINT(GetMenuItemID(popup, i))});
    caption = selected < items.size() ? items[selected].label : std::string();
}

void CCaptionButton::SetMenu(int menu, int position, HWND window) {
    menuId = menu;
    submenu = position;
    commandWindow = window;
}

void CCaptionButton::SetMenu(int menu, int position) { SetMenu(menu, menu == -1 ? -1 : position, commandWindow); }

SIZE CCaptionButton::GetImageSize() const {
    return caption.empty() ? skin().GetPartSize(type) : skin().GetTextSize(caption);
}

// ---- drawing --------------------------------------------------------------------------------------------------------

void CCaptionButton::drawPart(HDC dc, SkinState state) const {
    if (caption.empty())
        skin().DrawButton(dc, {rect.left, rect.top}, type, state);
    else
        skin().DrawTextButton(dc, rect, caption, state);
}

void CCaptionButton::DrawImage(HDC dc) const {
    if (visible) drawPart(dc, enabled ? SkinNormal : SkinDisabled);
}

void CCaptionButton::Draw(HDC dc, SkinState state) const {
    // Large enough to give the button the same coordinates as in the window, so the owner's
    // background and the button are drawn without an offset. A button ending at 520, 24 needs 521
    // x 25 pixels.
    const CMemoryDC picture(dc, {rect.right + 1, rect.bottom + 1});
    SendMessage(owner, MSG_PAINT_CAPTION_BACK, WPARAM(&rect), LPARAM(HDC(picture)));
    drawPart(picture, state);

    RECT window, client;
    GetWindowRect(owner, &window);
    GetClientRect(owner, &client);
    POINT corner;
    ClientToScreen(owner, &corner);
    const SavedState saved(dc);
    // The DC's origin is the window's corner, so the client area is shifted: with the window at
    // 100, 100 and a client area of 800 x 600 starting at 104, 130 on the screen, 4, 30 to 804,
    // 630 is left out.
    ExcludeClipRect(dc, corner.x - window.left, corner.y - window.top, corner.x - window.left + client.right,
                    corner.y - window.top + client.bottom);
    BitBlt(dc, rect.left, rect.top, rect.width(), rect.height(), picture, rect.left, rect.top, SRCCOPY);
}

bool CCaptionButton::HotTrack(HDC dc, POINT point) const {
    if (!HitTest(point)) return false;
    Draw(dc, SkinHot);
    return true;
}

// ---- clicks ---------------------------------------------------------------------------------------------------------

bool CCaptionButton::opensNewPane() const {
    if (!GetMainFrame()) return false;
    CAppContext& context = GetMainFrame()->GetContext();
    return (type == BrowsersButton && context.GetBrowserList().empty()) ||
           (type == EditorsButton && context.GetEditorList().empty());
}

bool CCaptionButton::OnClick(HDC dc, POINT point) {
    if (!HitTest(point)) return false;
    Draw(dc, SkinPressed);
    if (OpensMenu()) runMenu(dc, submenu);
    return true;
}

void CCaptionButton::OpenMenu(HDC dc) {
    Draw(dc, SkinPressed);
    runMenu(dc, submenu);
}

void CCaptionButton::OpenAllMenus(HDC dc) {
    Draw(dc, SkinPressed);
    runMenu(dc, -1);
}

// Sends the command last, since it may close the window that contains this button.
void CCaptionButton::runMenu(HDC dc, int part) {
    const UINT command = trackMenu(part);
    // Sent even if the menu was dismissed without a choice, which gives command 0.
    SendMessage(owner, MSG_CAPTION_MENU_DONE);
    Draw(dc, SkinNormal);
    if (!command) return;
    // Just the two mode buttons have items. Their new label may be wider or narrower, so the owner
    // repaints its whole frame.
    const auto chosen = std::ranges::find(items, command, &Item::command);
    if (chosen != items.end()) {
        showItem(size_t(chosen - items.begin()));
        SendMessage(owner, WM_NCPAINT);
    }
    SendMessage(commandWindow, WM_COMMAND, command);
}

UINT CCaptionButton::trackMenu(int part) {
    // Loaded anew for each use, so the entries added below don't pile up.
    const CMenu all = LoadMenu(GetResourceModule(), UINT(menuId));
    HMENU popup = GetSubMenu(all, 0);
    MainFrameServices* frame = GetMainFrame();
    if (frame) {
        if (type == WorkspacesButton || type == MainMenuButton) frame->BuildWorkspacesMenu(popup);
        if (type == BrowsersButton || type == MainMenuButton) frame->BuildBrowsersMenu(popup);
        if (type == EditorsButton || type == MainMenuButton) frame->BuildEditorsMenu(popup);
    }
    if (menuId == KPX5Res_ids::BrowserMenu) PruneTransferMenuItems(GetSubMenu(popup, BrowserMenu3 - BrowserMenu0));
    // Comes after the additions, which are given the whole first popup, not the part.
    if (part != -1) popup = GetSubMenu(popup, part);
    if (!popup) return 0;

    RECT window;
    GetWindowRect(owner, &window);
    const RECT place{window.left + rect.left, window.top + rect.top, window.left + rect.right,
                     window.top + rect.bottom};
    // Sent by hand because the menu is tracked for the owner, which may be another window. It
    // precedes the update, so that the states are set for the items that remain.
    SendMessage(commandWindow, WM_INITMENUPOPUP, WPARAM(popup)); // the window may remove items
    UpdateMenuCmdUI(popup, commandWindow);
    const UINT flags = TPM_RETURNCMD | TPM_NONOTIFY | TPM_RIGHTBUTTON | (rightAligned ? TPM_RIGHTALIGN : TPM_LEFTALIGN);
    return UINT(TrackPopupMenu(popup, flags, rightAligned ? place.right : place.left, place.bottom, owner, &place));
}

void CCaptionButton::PostCommand() const {
    if (type < 0 || type >= int(std::size(kinds)) || !kinds[type].command) return;
    // With panes open, the click has already shown their list, so the release mustn't create
    // another pane.
    if ((type == BrowsersButton || type == EditorsButton) && !opensNewPane()) return;
    // Closing is a message of its own, not a command id.
    if (kinds[type].command == WM_CLOSE)
        PostMessage(owner, WM_CLOSE);
    else
        PostMessage(owner, WM_COMMAND, kinds[type].command);
}

namespace {
class Availability : public CCmdUI {
public:
    using CCmdUI::CCmdUI;
    // Keeps just the availability, as a button has no check mark to update. It stays true if
    // DoUpdate() isn't called.
    void Enable(bool on) override { enabled = on; }
    void SetCheck(int) override {}
    void SetText(std::string_view) override {}
    bool enabled = true;
};
} // namespace

bool CCaptionButton::UpdateEnabled() {
    const bool posts = type >= 0 && type < int(std::size(kinds)) && kinds[type].command && !OpensMenu();
    CWnd* target = CWnd::FromHandle(owner);
    if (!target) return false;
    Availability command(posts ? kinds[type].command : 0);
    // Buttons that open a menu now, have no command or close the window aren't asked about and
    // count as enabled.
    if (posts && command.id != WM_CLOSE) command.DoUpdate(*target);
    return std::exchange(enabled, command.enabled) != enabled;
}

// ---- the checked item -----------------------------------------------------------------------------------------------

void CCaptionButton::showItem(size_t index) {
    caption = items[index].label;
    // The right edge stays and the left one follows the text: with the right edge at 300, a label
    // 80 wide starts at 220. The caption must be set first, since the size depends on it.
    rect.left = rect.right - GetImageSize().cx;
}

bool CCaptionButton::SelectCheckedItem() {
    if (!HasMenu()) return false;
    const CMenu all = LoadMenu(GetResourceModule(), UINT(menuId));
    const HMENU popup = GetSubMenu(all, 0);
    UpdateMenuCmdUI(popup, commandWindow);
    for (size_t i = 0; i < items.size(); ++i) {
        if (!(GetMenuState(popup, UINT(i), MF_BYPOSITION) & MF_CHECKED)) continue;
        // Remembered so that loadItems() shows the same entry again when the caption is rebuilt.
        selected = i;
        showItem(i);
        return true;
    }
    return false;
}

void PruneTransferMenuItems(HMENU menu) {
    constexpr int transferPosition = 5;
    using namespace KPX5Res_ids;
    const HMENU transfers = GetSubMenu(menu, transferPosition);
    if (!transfers || !GetMainFrame()) return;
    const CAppContext& context = GetMainFrame()->GetContext();
    const auto drop = [&](UINT command) { DeleteMenu(transfers, command, MF_BYCOMMAND); };
    if (!context.hasTransferClientFL) drop(UploadPrints), drop(OpenPrintService);
    if (!context.hasTransferClientFS) drop(UploadShares), drop(OpenShareService);
    if (context.hasTransferClientFL && context.hasTransferClientFS) {
        for (int i = 0; i < GetMenuItemCount(transfers); ++i)
            if (GetMenuItemID(transfers, i) == UploadShares) {
                // The separator takes position i and moves the found item to i + 1. Without the
                // break, the loop would find that item again and insert without end.
                InsertMenu(transfers, UINT(i), MF_SEPARATOR | MF_BYPOSITION, 0);
                break;
            }
    }
    // With neither program there, the submenu may be left empty, and then its entry goes too.
    if (GetMenuItemCount(transfers) == 0) DeleteMenu(menu, transferPosition, MF_BYPOSITION);
}
