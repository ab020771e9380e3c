/*
 * Turns the mouse input of a self-drawn caption into highlights, menus and commands of its
 * buttons. A derived class calls create(), places the buttons and then calls makeTooltips(), which
 * reads their rectangles. Press() starts a click, Move() follows the pointer and Release() posts
 * the command. The three share pressed, hot and pressing, with -1 for no button.
 */
#include "photo_browser/widgets/caption_bar.h"

#include "platform/classes/device_contexts.h"

void CaptionBar::create(HWND window, size_t buttonCount) {
    owner = window;
    buttons.resize(buttonCount);
}

void CaptionBar::place(CCaptionButton& button, int x, int captionHeight) const {
    const SIZE size = button.GetImageSize();
    // The added 1 puts an odd spare pixel above the button: in a caption of 25 pixels, a button 20
    // high starts at 3 and leaves 2 below.
    const int top = (captionHeight - size.cy + 1) / 2;
    button.SetRect({x, top, x + size.cx, top + size.cy});
}

void CaptionBar::makeTooltips() {
    if (!tooltip) {
        tooltip = std::make_unique<CToolTipCtrl>();
        tooltip->Create(owner);
    }
    const RECT window = GetWindowRect(owner);
    POINT corner;
    ClientToScreen(owner, &corner);
    // Buttons are placed in window coordinates but tools in client coordinates, so a button above
    // the client area gets a negative top.
    const int dx = corner.x - window.left, dy = corner.y - window.top;
    for (size_t i = 0; i < buttons.size(); ++i) {
        const RECT& place = buttons[i].GetRect();
        // Removed first, so that a repeated call replaces the old rectangle and a hidden button
        // loses its tool.
        tooltip->DelTool(owner, i + 1);
        if (buttons[i].IsVisible() && !buttons[i].GetCaption().empty())
            tooltip->AddTool(owner, {place.left - dx, place.top - dy, place.right - dx, place.bottom - dy}, i + 1,
                             buttons[i].GetCaption());
    }
}

void CaptionBar::RelayToTooltip(const MSG& message) {
    if (tooltip) tooltip->RelayEvent(message);
}

void CaptionBar::Draw(HDC dc) const {
    for (const CCaptionButton& button : buttons)
        button.DrawImage(dc);
}

bool CaptionBar::UpdateEnabled() {
    bool changed = false;
    for (CCaptionButton& button : buttons)
        changed |= button.UpdateEnabled();
    return changed;
}

// ---- the mouse ------------------------------------------------------------------------------------------------------

int CaptionBar::find(POINT point) const {
    for (size_t i = 0; i < buttons.size(); ++i)
        if (buttons[i].HitTest(point)) return int(i);
    return -1;
}

void CaptionBar::show(int index, SkinState state) const {
    if (index != -1) buttons[size_t(index)].Draw(CWindowDC(owner), state);
}

bool CaptionBar::HasMenuAt(POINT point) const {
    const int under = find(point);
    return under != -1 && buttons[size_t(under)].OpensMenu();
}

bool CaptionBar::Press(POINT point) {
    pressed = find(point);
    if (pressed == -1) return false;
    CCaptionButton& button = buttons[size_t(pressed)];
    pressing = !button.OpensMenu();
    if (pressing) SetCapture(owner);
    button.OnClick(CWindowDC(owner), point);
    return true;
}

// Captures the mouse while a button is highlighted, since otherwise the window wouldn't notice when the pointer leaves
// it.
void CaptionBar::Move(POINT point) {
    const int under = find(point);
    if (pressing) {
        // During a press, other buttons don't light up: leaving the pressed one draws it normal,
        // and coming back draws it pressed again.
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
        SetCapture(owner);
    } else if (GetCapture() == owner) {
        ReleaseCapture();
    }
}

void CaptionBar::Release(POINT point) {
    // Copied because the state is reset before the command is posted. If the pointer has left the
    // button by now, nothing is posted.
    const int released = pressed;
    const bool acts = pressing && released != -1 && buttons[size_t(released)].HitTest(point);
    pressing = false;
    pressed = hot = -1;
    if (GetCapture() == owner) ReleaseCapture();
    if (!acts) return;
    show(released, SkinNormal);
    buttons[size_t(released)].PostCommand();
}
