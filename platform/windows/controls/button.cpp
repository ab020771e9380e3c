/*
 * Handles all kinds of buttons in one control, with the kind read from the style bits each time it
 * matters. Pointer and keys first set the pressed state; letting go while it is still set leads to
 * click(), which changes the check mark of the automatic kinds and then notifies the parent.
 * Checks set by message go through setCheck() alone, so the parent hears nothing of them. Painting
 * combines the pressed state and the check mark with the focus of the whole dialog, since that
 * decides which push button looks like the default one.
 */
#include "platform/windows/controls/button.h"

#include "look_tokens.h"
#include "platform/geometry/plane.h"
#include "platform/graphics/gdi.h"
#include "platform/graphics/scale.h"
#include "platform/graphics/text.h"
#include "platform/windows/controls/control.h"
#include "platform/windows/controls/control_classes.h"
#include "platform/windows/dialogs/control_order.h"
#include "platform/windows/dialogs/dialog.h"
#include "platform/windows/icon.h"
#include "platform/windows/menu.h"

namespace {
// Either code shows that the focused control is a push button, which then takes Enter itself.
constexpr UINT pushButtonCodes = DLGC_DEFPUSHBUTTON | DLGC_UNDEFPUSHBUTTON;

class Button : public Control {
    // The kinds are numbers within the mask, not single bits, so they have to be compared with ==
    // and can't be tested with hasStyle().
    DWORD type() const { return style() & BS_TYPEMASK; }
    bool isCheck() const {
        return type() == BS_CHECKBOX || type() == BS_AUTOCHECKBOX || type() == BS_3STATE || type() == BS_AUTO3STATE;
    }
    bool isRadio() const { return type() == BS_RADIOBUTTON || type() == BS_AUTORADIOBUTTON; }
    bool isPush() const { return type() == BS_PUSHBUTTON || type() == BS_DEFPUSHBUTTON; }

    LRESULT message(UINT message, WPARAM wParam, LPARAM lParam) override {
        switch (message) {
        case BM_GETCHECK: return check;
        case BM_SETCHECK: setCheck(int(wParam)); return 0;
        // The check mark takes the values 0 to 2 and the other two are bits above it: a checked,
        // pressed and focused box gives 1 + 4 + 8 = 13.
        case BM_GETSTATE: return check | (down ? BST_PUSHED : 0) | (focused() ? BST_FOCUS : 0);
        case BM_SETSTATE: setDown(wParam != 0); return 0;
        case BM_SETSTYLE:
            // The low 16 bits hold the button styles and are replaced as a whole. The high ones,
            // such as WS_CHILD and WS_TABSTOP, stay.
            SetWindowLong(window, GWL_STYLE, intptr_t((style() & ~DWORD(0xFFFF)) | (wParam & 0xFFFF)));
            if (lParam) repaint();
            return 0;
        case BM_CLICK: click(); return 0;
        case BM_GETIMAGE: return image;
        case BM_SETIMAGE:
            // After the swap, lParam holds the previous image, which is the answer.
            std::swap(image, lParam);
            repaint();
            return lParam;
        }
        return Control::message(message, wParam, lParam);
    }

    void setCheck(int next) {
        // Push buttons have no check mark. An unchanged value ends here, too, so it neither
        // repaints nor moves the tab stop.
        if (isPush() || next == check) return;
        check = next;
        if (isRadio() && check == BST_CHECKED) takeTabStop();
        repaint();
    }

    // In a group of radio buttons, only the checked one is a tab stop.
    void takeTabStop() const {
        for (const HWND each : groupOf(window)) {
            // A group may hold other controls as well. They are recognized by their dialog code
            // and keep their own tab stops.
            if (!(SendMessage(each, WM_GETDLGCODE) & DLGC_RADIOBUTTON)) continue;
            const auto others = GetWindowLong(each, GWL_STYLE) & ~intptr_t(WS_TABSTOP);
            SetWindowLong(each, GWL_STYLE, others | (each == window ? intptr_t(WS_TABSTOP) : 0));
        }
    }

    void setDown(bool next) {
        if (next == down) return;
        down = next;
        repaint();
    }

    void click() {
        // The comparison gives 1 or 0, so an indeterminate box becomes unchecked. The three-state
        // kind goes from 0 to 1 to 2 and back to 0.
        if (type() == BS_AUTOCHECKBOX) setCheck(check == BST_UNCHECKED);
        if (type() == BS_AUTO3STATE) setCheck((check + 1) % 3);
        if (type() == BS_AUTORADIOBUTTON) chooseInGroup(window);
        // The notification comes last: the parent can already read the new check mark, and no
        // member is used after its handler, which may destroy the button.
        notify(BN_CLICKED);
    }

    void pressed(POINT, unsigned, bool twice) override {
        if (twice && (isRadio() || type() == BS_OWNERDRAW || hasStyle(BS_NOTIFY))) {
            notify(BN_DOUBLECLICKED);
            // The parent may have destroyed the button in its handler. Otherwise the second press
            // goes on like a first one.
            if (!alive()) return;
        }
        SetCapture(window);
        SetFocus(window);
        setDown(true);
    }

    void moved(POINT point, unsigned) override {
        // With the pointer held down, leaving the button releases it visibly and coming back
        // presses it again.
        if (GetCapture() == window) setDown(client().contains(point));
    }

    void released(POINT point, unsigned) override {
        if (GetCapture() != window) return;
        // This has to be read before the next two calls, since setDown() clears the state and
        // ReleaseCapture() can lead to captureLost(). A release outside the button chooses
        // nothing.
        bool chosen = down && client().contains(point);
        setDown(false);
        ReleaseCapture();
        if (chosen) click();
    }

    void captureLost() override { setDown(false); }

    bool keyDown(int key) override {
        if (key != VK_SPACE) return false;
        setDown(true);
        return true;
    }
    bool keyUp(int key) override {
        if (key != VK_SPACE) return false;
        // If the focus was lost while Space was held, focusChanged() has cleared the state and no
        // click follows.
        bool chosen = down;
        setDown(false);
        if (chosen) click();
        return true;
    }

    // The dialog that handles the keys: the outermost one, since its pages are dialogs, too.
    HWND dialog() const {
        HWND found = nullptr, each = window;
        // The walk ends at the first window that isn't a child, and that one is still tested. The
        // result is null if there is no dialog on the way.
        while (GetWindowLong(each, GWL_STYLE) & WS_CHILD) {
            each = GetParent(each);
            if (GetClassName(each) == "Dialog") found = each;
        }
        return found;
    }

    // Enter presses the focused push button. Only if there is none in the dialog, it presses the default button.
    bool isPressedByEnter() const {
        if (focused()) return isPush();
        // If the focus is outside the dialog, the default button keeps its look.
        return type() == BS_DEFPUSHBUTTON &&
               !(IsChild(dialog(), GetFocus()) && SendMessage(GetFocus(), WM_GETDLGCODE) & pushButtonCodes);
    }

    void focusChanged(bool got) override {
        if (!got) setDown(false);
        // The default button gains or loses its look when another push button gets or loses the
        // focus, so it has to be repainted although nothing in it has changed.
        if (const HWND around = isPush() ? dialog() : nullptr)
            if (const HWND usual = GetDlgItem(around, int(SendMessage(around, DM_GETDEFID)))) InvalidateRect(usual);
        if (hasStyle(BS_NOTIFY)) notify(got ? BN_SETFOCUS : BN_KILLFOCUS);
    }

    UINT dialogCode(const MSG*) const override {
        // takeTabStop() and isPressedByEnter() ask other buttons for these codes, so a change here
        // affects both.
        if (isRadio()) return DLGC_BUTTON | DLGC_RADIOBUTTON;
        if (isPush()) return DLGC_BUTTON | (type() == BS_DEFPUSHBUTTON ? DLGC_DEFPUSHBUTTON : DLGC_UNDEFPUSHBUTTON);
        return type() == BS_GROUPBOX ? UINT(DLGC_STATIC) : UINT(DLGC_BUTTON);
    }

    // ---- painting ----

    bool drawsOwnFrame() const override { return true; }

    LookState state() const {
        LookState result = buttonLook();
        result.pressed = down;
        result.isDefault = isPressedByEnter();
        return result;
    }

    void paint(HDC dc, const RECT& area) override {
        if (type() == BS_OWNERDRAW) return paintByParent(dc, area);
        // With BS_PUSHLIKE, a check box or radio button is painted as a push button.
        bool mark = (isCheck() || isRadio()) && !hasStyle(BS_PUSHLIKE);
        COLORREF color = fillGround(dc, area, mark || type() == BS_GROUPBOX ? WM_CTLCOLORSTATIC : WM_CTLCOLORBTN,
                                    Color::Face, enabled() ? Color::ButtonText : Color::TextDisabled);
        if (type() == BS_GROUPBOX) return paintHeading(dc, area, color);
        mark ? paintMark(dc, area, color) : paintPush(dc, area);
    }

    void paintHeading(HDC dc, const RECT& area, COLORREF color) const {
        HFONT old = SelectObject(dc, GetStrongInterfaceFont());
        Style::text(dc, {area.left, area.top, area.right, area.top + px(look::textLine)}, text(), color);
        SelectObject(dc, old);
    }

    void paintMark(HDC dc, const RECT& area, COLORREF color) const {
        // The mark is centered vertically: one of 16 pixels in an area of 24 begins 4 pixels below
        // the top.
        int size = px(look::check), y = area.top + (area.height() - size) / 2;
        if (isRadio())
            Style::radioMark(dc, area.left, y, check == BST_CHECKED, state());
        else
            Style::checkMark(dc, area.left, y, MarkState(check), state());
        Style::text(dc, {area.left + size + px(look::spaceInline), area.top, area.right, area.bottom}, text(), color,
                    prefixFormat());
    }

    void paintPush(HDC dc, const RECT& area) const {
        LookState look = state();
        // A checked button of this kind looks pressed without being held down, so its picture is
        // not shifted.
        if (hasStyle(BS_PUSHLIKE) && check == BST_CHECKED) look.pressed = true;
        Style::button(dc, area, look);
        int shift = down ? 1 : 0; // a pressed button moves its picture, but not its text
        if (image && style() & (BS_ICON | BS_BITMAP))
            paintImage(dc, ::moved(area, shift, shift));
        else
            Style::text(dc, {area.left + px(4), area.top + px(1), area.right - px(4), area.bottom}, text(),
                        Style::buttonText(look), DT_CENTER | prefixFormat());
    }

    void paintImage(HDC dc, const RECT& area) const {
        HICON icon = HICON(image), own = nullptr;
        // A bitmap is turned into a temporary icon, which is destroyed below. An icon set by the
        // caller still belongs to the caller and must not be destroyed here.
        if (hasStyle(BS_BITMAP)) icon = own = CreateIcon(HBITMAP(image), RGB(192, 192, 192));
        SIZE size = GetIconSize(icon);
        DrawIconEx(dc, area.left + (area.width() - size.cx) / 2, area.top + (area.height() - size.cy) / 2, icon);
        if (own) DestroyIcon(own);
    }

    void paintByParent(HDC dc, const RECT& area) const {
        // Nothing has been painted before this, not even the background, so the parent has to fill
        // the whole rectangle.
        DRAWITEMSTRUCT item;
        item.CtlType = ODT_BUTTON;
        item.CtlID = UINT(id());
        item.hwndItem = window;
        item.hDC = dc;
        item.rcItem = area;
        item.itemState = (down ? UINT(ODS_SELECTED) : 0) | (focused() ? UINT(ODS_FOCUS) : 0) |
                         (enabled() ? 0 : UINT(ODS_DISABLED)) | (hot ? UINT(ODS_HOTLIGHT) : 0);
        SendMessage(parent(), WM_DRAWITEM, WPARAM(id()), LPARAM(&item));
    }

    // Changed through setCheck(), which keeps the tab stop and the picture in step.
    int check = BST_UNCHECKED;
    bool down = false;
    LPARAM image = 0;
};
} // namespace

void registerButton() { registerControl<Button>("Button"); }
