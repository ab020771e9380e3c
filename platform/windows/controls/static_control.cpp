/*
 * Draws text, icons, bitmaps, etched lines and frames, or lets the parent draw, depending on the
 * type bits of the window style. paint() fills the ground, picks the text color and branches by
 * type; whatever has no case of its own is drawn as text. The only state besides the window itself
 * is one image handle, which messages exchange and paintImage() reads.
 */
#include "platform/windows/controls/static_control.h"

#include <algorithm>
#include <string_view>

#include "platform/graphics/gdi.h"
#include "platform/graphics/scale.h"
#include "platform/graphics/text.h"
#include "platform/windows/controls/control.h"
#include "platform/windows/controls/control_classes.h"
#include "platform/windows/icon.h"
#include "platform/windows/menu.h"

namespace {
class Static : public Control {
    LRESULT message(UINT message, WPARAM wParam, LPARAM lParam) override {
        switch (message) {
        // Without SS_NOTIFY the mouse goes through to the window below, so pressed() is reached
        // only with that style.
        case WM_NCHITTEST: return hasStyle(SS_NOTIFY) ? HTCLIENT : HTTRANSPARENT;
        // The icon message carries its handle in wParam, the image message in lParam; both share
        // one field.
        case STM_SETICON: return setImage(LPARAM(wParam));
        case STM_SETIMAGE: return setImage(lParam);
        case STM_GETICON:
        case STM_GETIMAGE: return image;
        }
        return Control::message(message, wParam, lParam);
    }

    // A label is drawn as disabled if the field behind it is.
    bool isLabelOfDisabled() const {
        constexpr std::string_view fields[] = {"ComboBox", "DatePicker", "Edit", "ListBox", "TrackBar"};
        const HWND field = GetWindow(window, GW_HWNDNEXT);
        // The field is the next sibling in the z-order, so a label must be created directly before
        // its field. Labels with SS_NOPREFIX are left out.
        if (hasStyle(SS_NOPREFIX) || !field || IsWindowEnabled(field) || !IsWindowVisible(field)) return false;
        if (std::ranges::find(fields, GetClassName(field)) == std::end(fields)) return false;
        const RECT own = GetWindowRect(window), other = GetWindowRect(field);
        // The label must end at or before the field's left edge and share some height with it. A
        // label from x = 10 to 60 beside a field starting at 60 qualifies; one above the field
        // doesn't.
        return own.right <= other.left && own.top < other.bottom && other.top < own.bottom;
    }

    // After the swap "next" holds the previous handle, which goes back to the caller. Neither
    // handle is destroyed here, so freeing them remains the caller's task.
    LRESULT setImage(LPARAM next) {
        std::swap(image, next);
        repaint();
        return next;
    }

    void pressed(POINT, unsigned, bool twice) override { notify(twice ? STN_DBLCLK : STN_CLICKED); }
    UINT dialogCode(const MSG*) const override { return DLGC_STATIC; }

    void paint(HDC dc, const RECT& area) override {
        Color color = !enabled() || isLabelOfDisabled() ? Color::TextDisabled
                      : hasStyle(SS_QUIET)              ? Color::TextQuiet
                                                        : Color::ButtonText;
        COLORREF textColor = fillGround(dc, area, WM_CTLCOLORSTATIC, Color::Face, color);
        // The type is a number in the low bits, not a set of flags, so it must be masked and
        // compared as a whole.
        switch (style() & SS_TYPEMASK) {
        case SS_ICON:
        case SS_BITMAP: paintImage(dc, area); return;
        case SS_ETCHEDHORZ: Style::line(dc, {area.left, area.top, area.right, area.top + px(1)}); return;
        case SS_ETCHEDVERT: Style::line(dc, {area.left, area.top, area.left + px(1), area.bottom}); return;
        case SS_ETCHEDFRAME: Style::frame(dc, area, themeColor(Color::ButtonShadow)); return;
        case SS_OWNERDRAW: paintByParent(dc, area); return;
        }
        paintText(dc, area, textColor);
    }

    void paintText(HDC dc, RECT area, COLORREF color) {
        constexpr UINT aligns[] = {DT_LEFT, DT_CENTER, DT_RIGHT};
        DWORD type = style() & SS_TYPEMASK;
        // The first three types, left, center and right, are 0 to 2 and serve as the index; the
        // others are aligned left.
        UINT format = type <= SS_RIGHT ? aligns[type] : DT_LEFT;
        bool single = type == SS_SIMPLE || type == SS_LEFTNOWORDWRAP || hasStyle(SS_CENTERIMAGE) ||
                      style() & (SS_ENDELLIPSIS | SS_PATHELLIPSIS);
        // DT_VCENTER only works together with DT_SINGLELINE, so wrapped text starts at the top.
        format |= single ? DT_SINGLELINE | DT_VCENTER : DT_WORDBREAK | DT_EXPANDTABS;
        format |= hasStyle(SS_NOPREFIX) ? UINT(DT_NOPREFIX) : prefixFormat();
        if (hasStyle(SS_ENDELLIPSIS)) format |= DT_END_ELLIPSIS;
        if (hasStyle(SS_PATHELLIPSIS)) format |= DT_PATH_ELLIPSIS;
        // "old" stays null without SS_HEADING, and then the font of the DC is neither changed nor
        // restored.
        HFONT old = hasStyle(SS_HEADING) ? SelectObject(dc, GetStrongInterfaceFont()) : nullptr;
        SetTextColor(dc, color);
        DrawText(dc, text(), &area, format);
        if (old) SelectObject(dc, old);
    }

    void paintImage(HDC dc, const RECT& area) {
        // Gives the upper left corner for an image of this size. Centered in an area 100 wide, an
        // image of 32 starts 34 from the left; it isn't scaled in either case.
        auto place = [&](SIZE size) {
            POINT corner{area.left, area.top};
            if (hasStyle(SS_CENTERIMAGE))
                corner = {area.left + (area.width() - size.cx) / 2, area.top + (area.height() - size.cy) / 2};
            return corner;
        };
        if ((style() & SS_TYPEMASK) == SS_ICON) {
            POINT corner = place(GetIconSize(HICON(image)));
            DrawIconEx(dc, corner.x, corner.y, HICON(image));
        } else if (auto info = GetBitmapInfo(HBITMAP(image))) {
            POINT corner = place({info->bmWidth, info->bmHeight});
            HDC memory = CreateCompatibleDC(dc);
            HBITMAP old = SelectObject(memory, HBITMAP(image));
            BitBlt(dc, corner.x, corner.y, info->bmWidth, info->bmHeight, memory, 0, 0, SRCCOPY);
            // The bitmap must be deselected before the DC is deleted, because it belongs to the
            // caller and is used again at the next painting.
            SelectObject(memory, old);
            DeleteDC(memory);
        }
    }

    // SendMessage() returns only after the parent has drawn, so the structure can live on the
    // stack and the DC is still valid.
    void paintByParent(HDC dc, const RECT& area) {
        DRAWITEMSTRUCT item;
        item.CtlType = ODT_STATIC;
        item.CtlID = UINT(id());
        item.hwndItem = window;
        item.hDC = dc;
        item.rcItem = area;
        SendMessage(parent(), WM_DRAWITEM, WPARAM(id()), LPARAM(&item));
    }

    LPARAM image = 0;
};
} // namespace

void registerStatic() { registerControl<Static>("Static"); }
