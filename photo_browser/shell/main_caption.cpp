#include "photo_browser/shell/main_caption.h"

#include "KPX5Res_ids.h"
#include "photo_browser/base/application.h"
#include "platform/classes/device_contexts.h"

namespace {
struct ButtonMenu {
    int type;
    int submenu = -1; // within the caption's menu
    bool rightAligned = false;
};
constexpr ButtonMenu layout[] = {
    {TreeButton},        {ViewerButton},        {BrowsersButton, 2}, {EditorsButton, 3}, {WorkspacesButton, 5, true},
    {PreferencesButton}, {HelpButton, 8, true}, {MinimizeButton},    {MaximizeButton},   {CloseButton},
};
} // namespace

void MainCaption::Create(HWND window) {
    frame = window;
    for (int i = 0; i < Count; ++i) {
        buttons[i].Create(frame, layout[i].type);
        buttons[i].SetMenu(layout[i].submenu == -1 ? -1 : KPX5Res_ids::CaptionMenu, layout[i].submenu, frame);
        buttons[i].SetRightAligned(layout[i].rightAligned);
    }
}

int MainCaption::GetMinimumWidth() const {
    int width = GetSkinElement(SkinMainMenuStartX) + GetSkinElement(SkinMainCloseOffsetX);
    for (int i = 0; i < Count; ++i) {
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

void MainCaption::place(Index index, int x) {
    const SIZE size = buttons[index].GetImageSize();
    const int top = (GetSkinElement(SkinMainTop) - size.cy + 1) / 2;
    buttons[index].SetRect({x, top, x + size.cx, top + size.cy});
}

void MainCaption::Update(int width, bool maximized) {
    const bool narrow = width < GetMinimumWidth();
    buttons[Tree].SetType(narrow ? MainMenuButton : TreeButton);
    buttons[Tree].SetMenu(narrow ? KPX5Res_ids::CaptionMenu : -1, -1, frame);
    for (int i = Viewer; i <= Help; ++i)
        buttons[i].SetVisible(!narrow);
    buttons[Maximize].SetType(maximized ? RestoreButton : MaximizeButton);

    int x = width - GetSkinElement(SkinMainCloseOffsetX);
    for (int i = Close; i >= Workspaces; --i) {
        x -= buttons[i].GetImageSize().cx;
        place(Index(i), x);
    }
    x = GetSkinElement(SkinMainMenuStartX);
    for (int i = Tree; i <= Editors; ++i) {
        place(Index(i), x);
        x = buttons[i].GetRect().right;
    }
    makeTooltips();
}

void MainCaption::makeTooltips() {
    tooltip = std::make_unique<CToolTipCtrl>();
    tooltip->Create(frame);
    RECT window;
    GetWindowRect(frame, &window);
    POINT corner;
    ClientToScreen(frame, &corner);
    const int dx = corner.x - window.left, dy = corner.y - window.top;
    for (size_t i = 0; i < buttons.size(); ++i) {
        const RECT& place = buttons[i].GetRect();
        if (buttons[i].IsVisible() && !buttons[i].GetCaption().empty())
            tooltip->AddTool(frame, {place.left - dx, place.top - dy, place.right - dx, place.bottom - dy}, i + 1,
                             buttons[i].GetCaption());
    }
}

void MainCaption::RelayToTooltip(const MSG& message) {
    if (tooltip) tooltip->RelayEvent(message);
}

void MainCaption::Draw(HDC dc) const {
    for (const CCaptionButton& button : buttons)
        button.DrawImage(dc);
}

// ---- the mouse ------------------------------------------------------------------------------------------------------

int MainCaption::find(POINT point) const {
    for (int i = 0; i < Count; ++i)
        if (buttons[i].HitTest(point)) return i;
    return -1;
}

bool MainCaption::HitTest(POINT point) const { return find(point) != -1; }

void MainCaption::show(int index, SkinState state) const {
    if (index != -1) buttons[index].Draw(CWindowDC(frame), state);
}

bool MainCaption::Press(POINT point) {
    pressed = find(point);
    if (pressed == -1) return false;
    pressing = !buttons[pressed].HasMenu();
    if (pressing) SetCapture(frame);
    buttons[pressed].OnClick(CWindowDC(frame), point);
    return true;
}

// The pointer is captured as long as a button is lit, or nobody would tell that it has left.
void MainCaption::Move(POINT point) {
    const int under = find(point);
    if (pressing) {
        const int lit = under == pressed ? pressed : -1;
        if (lit != hot) show(pressed, lit == -1 ? SkinNormal : SkinPressed);
        hot = lit;
        return;
    }
    if (under == hot) return;
    show(hot, SkinNormal);
    hot = under;
    show(hot, SkinHot);
    if (hot != -1) {
        SetCursor(LoadCursor(StockCursor::Arrow));
        SetCapture(frame);
    } else if (GetCapture() == frame) {
        ReleaseCapture();
    }
}

void MainCaption::Release(POINT point) {
    const int released = pressed;
    const bool acts = pressing && released != -1 && buttons[released].HitTest(point);
    pressing = false;
    pressed = hot = -1;
    if (GetCapture() == frame) ReleaseCapture();
    if (!acts) return;
    show(released, SkinNormal);
    buttons[released].PostCommand();
}
