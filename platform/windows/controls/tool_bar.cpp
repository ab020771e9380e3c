/*
 * A row or several rows of buttons and separators, drawn with images from lists the caller sets.
 * Messages are distributed by number range to stateMessage(), buttonMessage() and lookMessage().
 * Places aren't stored but computed by rectOf() from the widths of the buttons before, for
 * painting as for hit tests. Mouse and keys lead to click(), which sends WM_COMMAND, or to
 * openDropDown(), which sends TBN_DROPDOWN. The indexes hotButton, downButton and openButton
 * connect input and painting: input sets them and requests a repaint.
 */
#include "platform/windows/controls/tool_bar.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "Platform_pictures_ids.h"
#include "platform/graphics/gdi.h"
#include "platform/graphics/scale.h"
#include "platform/windows/controls/control.h"
#include "platform/windows/controls/control_classes.h"
#include "platform/windows/controls/item_tip.h"
#include "platform/windows/controls/tool_tip.h"
#include "platform/windows/image_list.h"

namespace {
// The sizes are unscaled. widestLine is both the default width of a separator and the greatest
// width at which its line is drawn; "lighter" is added to color channels.
constexpr int buttonWidth = 23, buttonHeight = 22, arrowWidth = 12, widestLine = 8, lighter = 40;

// Derived from TBBUTTON, so that callers' structures can be copied in and out directly; only the
// width is added.
struct Button : TBBUTTON {
    int width = 0; // 0: the default
    bool is(BYTE state) const { return fsState & state; }
    bool separator() const { return fsStyle & TBSTYLE_SEP; }
    bool dropDown() const { return fsStyle & TBSTYLE_DROPDOWN; }
    // Only such buttons can become hot, be pressed or be clicked.
    bool usable() const { return !separator() && is(TBSTATE_ENABLED) && !is(TBSTATE_HIDDEN); }
};

class ToolBar : public Control {
    LRESULT message(UINT message, WPARAM wParam, LPARAM lParam) override {
        // Passes on messages of controls inside, and requests for the text of a tooltip, which only the parent knows.
        if (isFromChild(message)) return SendMessage(parent(), message, wParam, lParam);
        switch (message) {
        case WM_MOUSEMOVE:
        case WM_LBUTTONDOWN: {
            // The base class goes first. A press may call the parent, which may destroy the
            // control, so the tooltip is told only if it still exists.
            LRESULT result = Control::message(message, wParam, lParam);
            if (alive()) tip.relay(window, message, lParam);
            return result;
        }
        }
        // Both ranges rely on the numerical order of the messages. A number within the second one
        // that has no case ends in lookMessage() with 0 and doesn't reach the base class.
        if (message >= TB_ENABLEBUTTON && message <= TB_GETSTATE) return stateMessage(message, wParam, lParam);
        if (message >= TB_ADDBUTTONS && message <= TB_GETMAXSIZE) return buttonMessage(message, wParam, lParam);
        return Control::message(message, wParam, lParam);
    }

    // ---- buttons ----

    int count() const { return int(buttons.size()); }
    // Returns null for every index out of range, including the -1 of indexOf(), so callers test
    // only the pointer. It points into the vector and is invalid after buttons are added or
    // removed.
    Button* at(int index) { return index >= 0 && index < count() ? &buttons[size_t(index)] : nullptr; }
    int indexOf(int command) const {
        for (int i = 0; i < count(); ++i)
            if (buttons[size_t(i)].idCommand == command) return i;
        return -1;
    }

    LRESULT stateMessage(UINT message, WPARAM command, LPARAM value) {
        // In the order of the messages that set and query these states, because the offset of the
        // message is the index: TB_CHECKBUTTON is one after TB_ENABLEBUTTON and so means
        // TBSTATE_CHECKED.
        constexpr BYTE states[] = {TBSTATE_ENABLED, TBSTATE_CHECKED, TBSTATE_PRESSED, TBSTATE_HIDDEN,
                                   TBSTATE_INDETERMINATE};
        int index = indexOf(int(command));
        Button* button = at(index);
        // -1 tells an unknown command from a button whose state is 0.
        if (!button) return message == TB_GETSTATE ? -1 : 0;
        if (message >= TB_ISBUTTONENABLED && message <= TB_ISBUTTONINDETERMINATE)
            return button->is(states[message - TB_ISBUTTONENABLED]);
        if (message == TB_GETSTATE) return button->fsState;
        if (message == TB_SETSTATE) {
            // Replaces all the bits and, unlike TB_CHECKBUTTON, leaves the rest of a group alone.
            setState(*button, BYTE(value));
        } else if (message <= TB_INDETERMINATE) {
            BYTE state = states[message - TB_ENABLEBUTTON];
            setState(*button, BYTE(value ? button->fsState | state : button->fsState & ~state));
            if (message == TB_CHECKBUTTON && value) uncheckNeighbours(index);
        }
        return true;
    }

    void setState(Button& button, BYTE state) {
        if (button.fsState == state) return; // idle updates set the same state again and again
        button.fsState = state;
        repaint();
    }

    // A group is an unbroken run of buttons with TBSTYLE_GROUP. Walking outwards from the index
    // stops at the first one without it: if 2 to 4 and 6 have the style and 5 is a separator
    // without it, checking 3 unchecks 2 and 4 but not 6.
    void uncheckNeighbours(int index) {
        if (!(at(index)->fsStyle & TBSTYLE_GROUP)) return;
        for (int step : {-1, 1})
            for (int i = index + step; at(i) && at(i)->fsStyle & TBSTYLE_GROUP; i += step)
                setState(*at(i), at(i)->fsState & ~TBSTATE_CHECKED);
    }

    LRESULT buttonMessage(UINT message, WPARAM wParam, LPARAM lParam) {
        // The meaning depends on the message: an index, the number of buttons for TB_ADDBUTTONS,
        // or a command for TB_COMMANDTOINDEX and TB_GETRECT.
        int index = int(wParam);
        Button* button = at(index);
        switch (message) {
        case TB_ADDBUTTONS:
            for (int i = 0; i < index; ++i)
                buttons.push_back({reinterpret_cast<const TBBUTTON*>(lParam)[i]});
            repaint();
            return true;
        case TB_INSERTBUTTON:
            // An index beyond the end appends, and a negative one inserts at the front.
            buttons.insert(buttons.begin() + std::clamp(index, 0, count()),
                           {*reinterpret_cast<const TBBUTTON*>(lParam)});
            repaint();
            return true;
        case TB_DELETEBUTTON:
            if (!button) return false;
            buttons.erase(buttons.begin() + index);
            // The buttons behind have moved up, so the old indexes could mean another button or
            // none.
            hotButton = downButton = -1;
            repaint();
            return true;
        case TB_GETBUTTON:
            // Copies only the TBBUTTON part; the caller's structure has no room for the width.
            if (button) *reinterpret_cast<TBBUTTON*>(lParam) = *button;
            return button != nullptr;
        case TB_BUTTONCOUNT: return count();
        case TB_COMMANDTOINDEX: return indexOf(index);
        // Turns the command into an index and continues as for TB_GETITEMRECT. An unknown command
        // becomes -1, which the next check rejects.
        case TB_GETRECT: index = indexOf(index); [[fallthrough]];
        case TB_GETITEMRECT:
            if (!at(index) || at(index)->is(TBSTATE_HIDDEN)) return false;
            *reinterpret_cast<RECT*>(lParam) = rectOf(index);
            return true;
        case TB_GETBUTTONINFO: return readInfo(wParam, *reinterpret_cast<TBBUTTONINFO*>(lParam));
        case TB_SETBUTTONINFO: return writeInfo(wParam, *reinterpret_cast<const TBBUTTONINFO*>(lParam));
        }
        return lookMessage(message, wParam, lParam);
    }

    LRESULT lookMessage(UINT message, WPARAM wParam, LPARAM lParam) {
        switch (message) {
        case TB_SETBUTTONSIZE:
            // In pixels; usualSize() replaces a width or height of 0 by the default.
            size = {GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam)};
            repaint();
            return true;
        case TB_GETBUTTONSIZE: return MAKELPARAM(usualSize().cx, usualSize().cy);
        case TB_GETMAXSIZE: *reinterpret_cast<SIZE*>(lParam) = wholeSize(); return true;
        case TB_AUTOSIZE:
            // Only the height is adapted, to hold all rows; position and width stay.
            SetWindowPos(window, nullptr, 0, 0, client().width(), wholeSize().cy, SWP_NOMOVE | SWP_NOZORDER);
            return 0;
        case TB_GETTOOLTIPS: return LRESULT(tip.tip(window));
        // The previous list is returned, and nothing is freed here.
        case TB_SETIMAGELIST: repaint(); return LRESULT(std::exchange(images, HIMAGELIST(lParam)));
        case TB_GETIMAGELIST: return LRESULT(images);
        case TB_SETDISABLEDIMAGELIST: repaint(); return LRESULT(std::exchange(disabledImages, HIMAGELIST(lParam)));
        case TB_GETDISABLEDIMAGELIST: return LRESULT(disabledImages);
        case TB_HITTEST: return indexAt(*reinterpret_cast<const POINT*>(lParam));
        case TB_GETHOTITEM: return hotButton;
        case TB_SETHOTITEM: {
            int before = hotButton;
            setHot(int(wParam));
            return before;
        }
        }
        return 0;
    }

    int infoIndex(WPARAM which, const TBBUTTONINFO& info) const {
        return info.dwMask & TBIF_BYINDEX ? int(which) : indexOf(int(which));
    }

    // The mask only decides how the button is found; the fields below are filled whatever it
    // contains. The width is the one in use, so it is 0 for a hidden button.
    int readInfo(WPARAM which, TBBUTTONINFO& info) {
        int index = infoIndex(which, info);
        const Button* button = at(index);
        if (!button) return -1;
        info.idCommand = button->idCommand;
        info.iImage = button->iBitmap;
        info.fsState = button->fsState;
        info.fsStyle = button->fsStyle;
        info.cx = rectOf(index).width();
        info.lParam = button->dwData;
        return index;
    }

    bool writeInfo(WPARAM which, const TBBUTTONINFO& info) {
        Button* button = at(infoIndex(which, info));
        if (!button) return false;
        // The style comes first, because the line for the width depends on it: a button turned
        // into a separator by the same call gets its width in the right field.
        if (info.dwMask & TBIF_STYLE) button->fsStyle = info.fsStyle;
        if (info.dwMask & TBIF_IMAGE) button->iBitmap = info.iImage;
        // A separator has no image and keeps its width in iBitmap, where widthOf() looks for it.
        // If image and size are both given for one, the size wins.
        if (info.dwMask & TBIF_SIZE) (button->separator() ? button->iBitmap : button->width) = info.cx;
        if (info.dwMask & TBIF_STATE) button->fsState = info.fsState;
        if (info.dwMask & TBIF_COMMAND) button->idCommand = info.idCommand;
        if (info.dwMask & TBIF_LPARAM) button->dwData = info.lParam;
        repaint();
        return true;
    }

    // ---- places ----

    SIZE usualSize() const { return {size.cx ? size.cx : px(buttonWidth), size.cy ? size.cy : px(buttonHeight)}; }

    // Hidden buttons take no room, so the following ones close the gap. A width set for a button
    // includes its arrow; by default the arrow is added, at a scale of 1 as 23 + 12 = 35.
    int widthOf(const Button& button) const {
        if (button.is(TBSTATE_HIDDEN)) return 0;
        if (button.separator()) return button.iBitmap > 0 ? button.iBitmap : px(widestLine);
        return button.width ? button.width : usualSize().cx + (button.dropDown() ? px(arrowWidth) : 0);
    }

    // The index must be valid. TBSTATE_WRAP marks the last button of a row, even if it is hidden.
    // With three buttons of 23 x 22 and the mark on the second, they start at (0, 0), (23, 0) and
    // (0, 22).
    RECT rectOf(int index) const {
        int x = 0, y = 0, height = usualSize().cy;
        for (int i = 0; i < index; ++i) {
            const Button& button = buttons[size_t(i)];
            x += widthOf(button);
            if (button.is(TBSTATE_WRAP)) x = 0, y += height;
        }
        return {x, y, x + widthOf(buttons[size_t(index)]), y + height};
    }

    SIZE wholeSize() const {
        // Even an empty bar has the height of one row.
        SIZE whole{0, usualSize().cy};
        for (int i = 0; i < count(); ++i) {
            RECT rect = rectOf(i);
            whole = {std::max(whole.cx, rect.right), std::max(whole.cy, rect.bottom)};
        }
        return whole;
    }

    // Separators are never found, but disabled buttons are, so that moved() can show their
    // tooltips.
    int indexAt(POINT point) const {
        for (int i = 0; i < count(); ++i)
            if (!buttons[size_t(i)].separator() && rectOf(i).contains(point)) return i;
        return -1;
    }

    // The arrow is the rightmost part: with a button from 0 to 35 at a scale of 1, it begins at x
    // = 23.
    bool onArrow(int index, POINT point) const {
        return buttons[size_t(index)].dropDown() && point.x >= rectOf(index).right - px(arrowWidth);
    }

    // ---- input ----

    void setHot(int index) {
        // A separator, a disabled or a hidden button counts as none.
        if (at(index) && !at(index)->usable()) index = -1;
        if (index == hotButton) return;
        hotButton = index;
        repaint();
    }

    void click(int index) {
        Button* button = at(index);
        if (!button || !button->usable()) return;
        if (button->fsStyle & TBSTYLE_CHECK) {
            bool group = button->fsStyle & TBSTYLE_GROUP;
            // In a group a click only checks, so the checked button can't be switched off by
            // clicking it again; elsewhere it toggles.
            setState(*button, group ? button->fsState | TBSTATE_CHECKED : button->fsState ^ TBSTATE_CHECKED);
            if (group) uncheckNeighbours(index);
        }
        // Sent after the state has changed, so the parent can query the new one. It comes last
        // because the parent may destroy the control.
        SendMessage(parent(), WM_COMMAND, WPARAM(button->idCommand), LPARAM(window));
    }

    // The index must be valid. Neither downButton nor the capture is used, so no WM_COMMAND
    // follows when the mouse is released.
    void openDropDown(int index) {
        NMTOOLBAR notice;
        notice.iItem = at(index)->idCommand;
        notice.rcButton = rectOf(index);
        openButton = index;
        repaint();
        // Paints at once, because the notification below may not return for a long time and the
        // button should look open meanwhile.
        UpdateWindow(window);
        notify(TBN_DROPDOWN, notice.hdr); // usually opens a menu and returns when that is closed
        if (!alive()) return;
        openButton = -1;
        repaint();
    }

    // A press only marks the button; the command follows in released(). The second press of a
    // double click is treated like any other, so fast clicking loses none.
    void pressed(POINT point, unsigned, bool) override {
        int index = indexAt(point);
        if (!at(index) || !at(index)->usable()) return;
        if (onArrow(index, point)) {
            openDropDown(index);
            return;
        }
        downButton = index;
        // With the capture, the release arrives here even if the mouse has left the bar.
        SetCapture(window);
        repaint();
    }

    void moved(POINT point, unsigned) override {
        int index = indexAt(point);
        if (downButton < 0) {
            setHot(index);
            if (!hasStyle(TBSTYLE_TOOLTIPS)) return;
            tip.over(window, index < 0 ? 0 : uintptr_t(at(index)->idCommand), index < 0 ? RECT{} : rectOf(index));
            return;
        }
        // While a button is held, no other can become hot. If the mouse leaves it, isDown()
        // becomes false and it looks released, but coming back presses it again.
        setHot(index == downButton ? index : -1);
    }

    void released(POINT point, unsigned) override {
        // The index is taken out first, because releasing the capture may call captureLost(),
        // which resets it.
        int index = std::exchange(downButton, -1);
        if (index < 0) return;
        ReleaseCapture();
        repaint();
        // Releasing the mouse elsewhere cancels the click. This comes last, since the parent may
        // destroy the control while handling the command.
        if (indexAt(point) == index) click(index);
    }

    // The press is dropped without a command.
    void captureLost() override {
        downButton = -1;
        repaint();
    }
    void left() override {
        setHot(-1);
        tip.over(window, 0, {});
    }

    bool keyDown(int key) override {
        int step = key == VK_LEFT || key == VK_UP ? -1 : 1;
        switch (key) {
        case VK_DOWN:
            if (at(hotButton) && at(hotButton)->dropDown()) {
                openDropDown(hotButton);
                return true;
            }
            [[fallthrough]];
        case VK_LEFT:
        case VK_UP:
        case VK_RIGHT:
            // Without a hot button the search starts at the near end: of five buttons, Left tries
            // 4 first and Right tries 0. It skips unusable buttons and stops at the ends without
            // wrapping around.
            for (int i = hotButton < 0 && step < 0 ? count() - 1 : hotButton + step; at(i); i += step)
                if (at(i)->usable()) {
                    setHot(i);
                    break;
                }
            return true;
        case VK_RETURN:
        // Does nothing if no button is hot.
        case VK_SPACE: click(hotButton); return true;
        }
        return false;
    }
    void focusChanged(bool got) override {
        if (!got) setHot(-1);
        // The keys need a hot button to act on, so the first usable one is chosen unless the mouse
        // has already made one hot.
        if (got && hotButton < 0) keyDown(VK_RIGHT);
    }
    UINT dialogCode(const MSG* message) const override {
        // In a dialog, Return would otherwise press the default button. All keys are claimed only
        // for that one, so Tab and Escape still work as usual.
        return DLGC_WANTARROWS | (message && message->wParam == VK_RETURN ? DLGC_WANTALLKEYS : 0);
    }

    // ---- painting ----

    void paint(HDC dc, const RECT& area) override {
        FillSolidRect(dc, area, themeColor(Color::Face));
        NMCUSTOMDRAW draw;
        draw.hdc = dc;
        draw.rc = area;
        // The ground is already filled when the parent is asked, so with CDRF_SKIPDEFAULT it draws
        // the buttons itself on that ground.
        LRESULT answers = tellStage(CDDS_PREPAINT, draw);
        for (int i = 0; i < count() && !(answers & CDRF_SKIPDEFAULT); ++i) {
            const Button& button = buttons[size_t(i)];
            RECT rect = rectOf(i);
            // Buttons that are hidden or outside the clipping region are skipped before the parent
            // is asked about them.
            if (button.is(TBSTATE_HIDDEN) || !RectVisible(dc, rect)) continue;
            draw.rc = rect;
            draw.dwItemSpec = uintptr_t(button.idCommand);
            draw.lItemlParam = LPARAM(button.dwData);
            draw.uItemState = (i == hotButton ? UINT(CDIS_HOT) : 0) | (isDown(i) ? UINT(CDIS_SELECTED) : 0) |
                              (button.is(TBSTATE_CHECKED) ? UINT(CDIS_CHECKED) : 0) |
                              (button.is(TBSTATE_ENABLED) ? 0 : UINT(CDIS_DISABLED));
            // The parent hears about single buttons only if it asked for that in its first answer.
            // Its answer here can replace the drawing of this button or request another call
            // afterwards.
            LRESULT answer = answers & CDRF_NOTIFYITEMDRAW ? tellStage(CDDS_ITEMPREPAINT, draw) : 0;
            if (!(answer & CDRF_SKIPDEFAULT)) button.separator() ? paintLine(dc, rect) : paintButton(dc, i, rect);
            if (answer & CDRF_NOTIFYPOSTPAINT) tellStage(CDDS_ITEMPOSTPAINT, draw);
        }
        if (answers & CDRF_NOTIFYPOSTPAINT) tellStage(CDDS_POSTPAINT, draw);
    }

    LRESULT tellStage(DWORD stage, NMCUSTOMDRAW& draw) const {
        draw.dwDrawStage = stage;
        return notify(NM_CUSTOMDRAW, draw.hdr);
    }

    // Pressed by the program, or held with the mouse still over it.
    bool isDown(int index) const {
        const Button& button = buttons[size_t(index)];
        return button.is(TBSTATE_PRESSED) || (index == downButton && index == hotButton);
    }

    static void paintLine(HDC dc, const RECT& rect) {
        if (rect.width() > px(widestLine)) return; // a wide separator reserves the place of a control
        // Two lines around the middle, dark and then light, look like a groove: between 0 and 8
        // with px(1) = 1, they are at 3 and 4.
        int x = (rect.left + rect.right) / 2 - px(1);
        FillSolidRect(dc, {x, rect.top, x + px(1), rect.bottom}, themeColor(Color::ButtonShadow));
        FillSolidRect(dc, {x + px(1), rect.top, x + 2 * px(1), rect.bottom}, themeColor(Color::ButtonHighlight));
    }

    static COLORREF checkedGround() {
        COLORREF face = themeColor(Color::Face);
        // Capped so that a channel can't overflow: 200 becomes 240, but 230 becomes 255.
        auto raised = [](int channel) { return std::min(channel + lighter, 255); };
        return RGB(raised(GetRValue(face)), raised(GetGValue(face)), raised(GetBValue(face)));
    }

    void paintButton(HDC dc, int index, const RECT& whole) const {
        const Button& button = buttons[size_t(index)];
        bool isOn = button.is(TBSTATE_CHECKED), down = isDown(index) || isOn || index == openButton;
        bool isHot = index == hotButton && button.usable();
        RECT rect = whole;
        // From here on "rect" is the part with the image, and "whole" includes the arrow.
        if (button.dropDown()) rect.right -= px(arrowWidth);
        if (isOn || button.is(TBSTATE_INDETERMINATE))
            FillSolidRect(dc, rect, checkedGround());
        else if (isHot && !down)
            FillSolidRect(dc, whole, themeColor(Color::Button));
        if (down) Style::edge(dc, rect, false);
        if (button.dropDown()) {
            RECT arrow{rect.right, rect.top, whole.right, rect.bottom};
            if (isHot && !down) Style::edge(dc, rect, true);
            // The arrow has its own edge, so it can look open while the button beside it isn't
            // pressed.
            if (isHot || index == openButton) Style::edge(dc, arrow, index != openButton);
            SIZE sign = Style::iconSize(Platform_ids::DropDownSign);
            Style::icon(dc, arrow.left + (arrow.width() - sign.cx) / 2, arrow.top + (arrow.height() - sign.cy) / 2,
                        Platform_ids::DropDownSign,
                        themeColor(button.is(TBSTATE_ENABLED) ? Color::IconQuiet : Color::IconDisabled));
        }
        // The image is one scaled pixel further up and left unless the button is down, so it seems
        // to move when pressed.
        int width = 0, height = 0, shift = down ? 0 : px(1);
        // Without a usable image list, ground, edges and arrow are already drawn and only the
        // picture is omitted.
        if (!ImageList_GetIconSize(images, &width, &height)) return;
        // The + 1 rounds half pixels up: an image of 16 in a button of 23 gets (23 - 16 + 1) / 2 =
        // 4, less the shift.
        int x = rect.left + (rect.width() - width + 1) / 2 - shift,
            y = rect.top + (rect.height() - height + 1) / 2 - shift;
        if (button.is(TBSTATE_ENABLED) && enabled())
            ImageList_Draw(images, button.iBitmap, dc, x, y);
        else if (disabledImages)
            ImageList_Draw(disabledImages, button.iBitmap, dc, x, y);
        else
            ImageList_DrawDisabled(images, button.iBitmap, dc, x, y);
    }

    std::vector<Button> buttons;
    HIMAGELIST images = nullptr, disabledImages = nullptr;
    SIZE size{0, 0};
    // Indexes into "buttons"; -1 means none.
    int hotButton = -1, downButton = -1, openButton = -1;
    ItemTip tip;
};
} // namespace

void registerToolBar() { registerControl<ToolBar>("ToolBar"); }
