/*
 * Keeps toolbars and status bars in step with the commands of their owner. An idle message makes a
 * visible bar look for the object that handles the commands, then wrap each button or pane in a
 * short-lived CCmdUI object, through which update handlers change it. In the other direction,
 * toolbars pass clicks on to their owner and answer requests for tooltips from names stored while
 * loading a menu. Status bars keep their panes' texts and states themselves and send the control
 * what it should show.
 */
#include "platform/classes/bars.h"

#include <algorithm>

#include "platform/classes/frame_wnd.h"
#include "platform/classes/gdi_objects.h"
#include "platform/classes/win_app.h"
#include "platform/windows/controls/control.h"
#include "platform/windows/resources.h"

// ---- what they share --------------------------------------------------------------------------------------------

const MessageMap& CControlBar::GetMessageMap() const {
    static const MessageMap map{
        CWnd::GetMessageMap(),
        on<WM_IDLEUPDATECMDUI>(&CControlBar::OnIdleUpdateCmdUI),
    };
    return map;
}

// Hidden bars are skipped, so their state can be out of date until the first idle message after
// they are shown.
void CControlBar::OnIdleUpdateCmdUI(WPARAM disableWithoutHandler) {
    if (!IsWindowVisible(*this)) return;
    // A pane may handle commands itself; for other owners, the surrounding frame does.
    CWnd* target = FromHandle(GetOwner());
    // Needed only if the owner's window has no object of its own. The search begins at the owner
    // itself and climbs; if it finds no frame, the bar stays as it is.
    for (HWND each = GetOwner(); !target && each; each = GetParent(each))
        target = objectOf<CFrameWnd>(each);
    if (target) OnUpdateCmdUI(*target, disableWithoutHandler);
}

// ---- toolbars ---------------------------------------------------------------------------------------------------

namespace {

// Lets an update handler change one button without knowing about toolbars. It addresses the button
// by index, so it must not be kept while buttons are inserted or removed.
class ToolCommand : public CCmdUI {
public:
    ToolCommand(CToolBar& bar, int index, const TBBUTTON& button)
        : CCmdUI(UINT(button.idCommand))
        , bar(bar)
        , index(index) {}
    void Enable(bool on) override { change(TBSTATE_ENABLED, on ? TBSTATE_ENABLED : 0); }
    // 1 means checked, 0 unchecked and any other number undetermined. Both bits are in the mask,
    // so that the former one is cleared when the other is set.
    void SetCheck(int check) override {
        change(TBSTATE_CHECKED | TBSTATE_INDETERMINATE, check == 1 ? TBSTATE_CHECKED
                                                        : check    ? TBSTATE_INDETERMINATE
                                                                   : 0);
    }
    void SetText(std::string_view) override {} // ignored, since buttons show pictures

private:
    // Replaces only the bits in the mask. For example, enabled and checked, with the mask for
    // checked and the state 0, becomes just enabled.
    void change(int mask, int state) {
        BYTE now = bar.GetButton(index).fsState;
        bar.SetButtonState(index, BYTE((now & ~mask) | state));
    }
    CToolBar& bar;
    int index;
};

} // namespace

const MessageMap& CToolBar::GetMessageMap() const {
    static const MessageMap map{
        CControlBar::GetMessageMap(),
        reflectedNotice(0, &CToolBar::OnCommandOfButton),
        notify(TTN_NEEDTEXT, &CToolBar::OnNeedText),
    };
    return map;
}

// If there is no such menu, it returns before anything has changed, so buttons and names from an
// earlier call remain.
bool CToolBar::LoadToolBar(UINT menuId, HMODULE module) {
    CMenu menu = LoadMenu(module ? module : GetResourceModule(), menuId);
    if (!menu) return false;
    names.clear();
    // Pictures are counted apart from items because separators have none: for undo, a separator
    // and cut, the images are 0 and 1.
    for (int i = 0, image = 0; i < GetMenuItemCount(menu); ++i) {
        MenuItem item;
        GetMenuItem(menu, UINT(i), MF_BYPOSITION, &item);
        bool separator = item.flags & MF_SEPARATOR;
        TBBUTTON button{separator ? 0 : image++, int(item.id), TBSTATE_ENABLED,
                        separator ? BYTE(TBSTYLE_SEP) : BYTE(TBSTYLE_BUTTON)};
        InsertButton(GetButtonCount(), button);
        // A menu text holds its shortcut behind a tab: "&Undo", a tab and "Ctrl+Z" give the
        // tooltip "Undo (Ctrl+Z)". Without a tab, find returns npos and substr takes the whole
        // text.
        size_t keys = item.text.find('\t');
        std::string name = withoutPrefix(item.text.substr(0, keys));
        if (keys != item.text.npos) name += " (" + item.text.substr(keys + 1) + ")";
        names.emplace_back(UINT(item.id), name);
    }
    return true;
}

TBBUTTON CToolBar::GetButton(int index) const {
    TBBUTTON button;
    SendMessage(*this, TB_GETBUTTON, WPARAM(index), LPARAM(&button));
    return button;
}

void CToolBar::SetButtonInfo(int index, UINT command, BYTE style, int imageOrWidth) {
    TBBUTTONINFO info{.dwMask = DWORD(TBIF_BYINDEX) | TBIF_COMMAND | TBIF_STYLE,
                      .idCommand = int(command),
                      .iImage = imageOrWidth,
                      .fsStyle = style,
                      .cx = imageOrWidth};
    // The number was stored as both image and width; the mask decides which of them counts. With
    // TBSTYLE_SEP, 8 is a width, otherwise it is the picture with the index 8.
    info.dwMask |= style & TBSTYLE_SEP ? TBIF_SIZE : TBIF_IMAGE;
    SendMessage(*this, TB_SETBUTTONINFO, WPARAM(index), LPARAM(&info));
}

void CToolBar::SetButtonState(int index, BYTE state) {
    if (GetButton(index).fsState == state) return; // idle updates set the same state again and again
    TBBUTTONINFO info{.dwMask = DWORD(TBIF_BYINDEX) | TBIF_STATE, .fsState = state};
    SendMessage(*this, TB_SETBUTTONINFO, WPARAM(index), LPARAM(&info));
}

RECT CToolBar::GetItemRect(int index) const {
    RECT rect;
    // If the message fails, rect may not have been filled, so an empty rectangle is returned
    // instead.
    return SendMessage(*this, TB_GETITEMRECT, WPARAM(index), LPARAM(&rect)) ? rect : RECT{};
}

// Separators are skipped, as they stand for no command. Controls placed on the toolbar, such as a
// combo box, are updated afterwards with the same target.
void CToolBar::OnUpdateCmdUI(CCmdTarget& target, bool disableWithoutHandler) {
    for (int i = 0; i < GetButtonCount(); ++i)
        if (TBBUTTON button = GetButton(i); !(button.fsStyle & TBSTYLE_SEP))
            ToolCommand(*this, i, button).DoUpdate(target, disableWithoutHandler);
    UpdateDialogControls(*this, target, disableWithoutHandler);
}

Answer CToolBar::OnCommandOfButton(UINT id) {
    HWND target = GetOwner();
    // The parent has already received this command, so passing it on would make the owner handle
    // it twice. Only a toolbar with another owner, for instance one inside a rebar, has to forward
    // it.
    if (target == GetParent(*this)) return {};
    // Without the toolbar as sender, as from a menu, so that the command isn't sent back here.
    return SendMessage(target, WM_COMMAND, id);
}

Answer CToolBar::OnNeedText(NMTTDISPINFO& notice) {
    auto name = std::ranges::find(names, UINT(notice.hdr.idFrom), &std::pair<UINT, std::string>::first);
    // An unknown id gets an empty answer and leaves the notice untouched.
    if (name == names.end()) return {};
    notice.lpszText = name->second;
    return 0;
}

// ---- status bars ------------------------------------------------------------------------------------------------

namespace {

// The counterpart of ToolCommand for one pane of a status bar; here enabling and checking both
// decide whether the text is visible.
class PaneText : public CCmdUI {
public:
    PaneText(CStatusBar& bar, int index, UINT id)
        : CCmdUI(id)
        , bar(bar)
        , index(index) {}
    void Enable(bool on) override { bar.EnablePane(index, on); }
    void SetCheck(int check) override { Enable(check != 0); }
    void SetText(std::string_view text) override { bar.SetPaneText(index, text); }

private:
    CStatusBar& bar;
    int index;
};

} // namespace

const MessageMap& CStatusBar::GetMessageMap() const {
    static const MessageMap map{
        CControlBar::GetMessageMap(),
        on<WM_SIZE>(&CStatusBar::OnSize),
    };
    return map;
}

void CStatusBar::SetPanes(std::vector<Pane> newPanes) {
    panes = std::move(newPanes);
    // The parts have to exist before showPane can send a text to each of them.
    placePanes();
    for (size_t i = 0; i < panes.size(); ++i)
        showPane(i);
}

void CStatusBar::SetPaneText(int index, std::string_view text) {
    // An index out of range throws std::out_of_range, here and in the two methods below.
    Pane& pane = panes.at(size_t(index));
    if (pane.text == text) return;
    // The text is stored even while the pane is disabled, and appears when the pane is enabled
    // again.
    pane.text = text;
    showPane(size_t(index));
}

void CStatusBar::EnablePane(int index, bool on) {
    Pane& pane = panes.at(size_t(index));
    // exchange returns the former value of disabled, which equals on exactly when the state
    // changes. Disabling an enabled pane compares false with false and redraws; enabling it again
    // compares false with true and does nothing.
    if (std::exchange(pane.disabled, !on) == on) showPane(size_t(index));
}

void CStatusBar::SetPaneWidth(int index, int width) {
    panes.at(size_t(index)).width = width;
    placePanes();
}

void CStatusBar::showPane(size_t index) {
    const Pane& pane = panes[index];
    SendMessage(*this, SB_SETTEXT, index, LPARAM(pane.disabled ? "" : pane.text.c_str()));
}

void CStatusBar::OnSize() {
    // The control handles the new size first, since placePanes measures its client area.
    Default();
    placePanes();
}

// Works from the right edge to the left, because the first pane takes what remains. With a width
// of 500 and panes of 0, 100 and 60, the right edges are 340, 440 and 500. The width of the first
// pane has no effect, and edges that would be negative in a narrow bar become 0.
void CStatusBar::placePanes() {
    if (panes.empty()) return;
    RECT area = GetClientRect(*this);
    std::vector<int> rights(panes.size());
    int right = int(area.right);
    // The test comes before the decrement, so the unsigned index ends at 0 without wrapping
    // around.
    for (size_t i = panes.size(); i-- > 0;) {
        rights[i] = std::max(right, 0);
        right -= panes[i].width;
    }
    SendMessage(*this, SB_SETPARTS, rights.size(), LPARAM(rights.data()));
}

void CStatusBar::OnUpdateCmdUI(CCmdTarget& target, bool) {
    // Passes false whatever the caller asked for, so a pane whose id has no handler keeps its text
    // instead of being disabled. Panes with the id 0 take no part.
    for (size_t i = 0; i < panes.size(); ++i)
        if (panes[i].id) PaneText(*this, int(i), panes[i].id).DoUpdate(target, false);
}
