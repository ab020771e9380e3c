/*
 * Shows a row of parts, each with a text, an icon and an optional frame, along the lower edge of
 * the parent. Messages change the parts and request a repaint; paint() and SB_GETRECT both get the
 * places from rectOf(), so they agree. There is always at least one part, which created() and
 * WM_SETTEXT rely on. place() computes the bar's position from the parent's client area.
 */
#include "platform/windows/controls/status_bar.h"

#include <algorithm>
#include <string>
#include <vector>

#include "look_tokens.h"
#include "platform/graphics/gdi.h"
#include "platform/graphics/scale.h"
#include "platform/windows/controls/control.h"
#include "platform/windows/controls/control_classes.h"
#include "platform/windows/icon.h"

namespace {
class StatusBar : public Control {
    struct Part {
        int right = -1;
        std::string text;
        HICON icon = nullptr;
        bool framed = true;
    };

    LRESULT message(UINT message, WPARAM wParam, LPARAM lParam) override {
        // The low byte is the part and the bit above it is SBT_NOBORDERS: 0x102 means part 2
        // without a frame.
        size_t index = LOWORD(wParam) & 0xFF;
        Part* part = index < parts.size() ? &parts[index] : nullptr;
        switch (message) {
        case SB_SETTEXT:
            if (!part) return false;
            part->text = lParam ? reinterpret_cast<const char*>(lParam) : "";
            part->framed = !(wParam & SBT_NOBORDERS);
            repaint();
            return true;
        case SB_GETTEXT:
        case SB_GETTEXTLENGTH:
            if (part && message == SB_GETTEXT) *reinterpret_cast<std::string*>(lParam) = part->text;
            // The length is returned for both messages, and 0 if there is no such part.
            return part ? LRESULT(part->text.size()) : 0;
        case SB_SETPARTS: setParts(wParam, reinterpret_cast<const int*>(lParam)); return true;
        case SB_GETPARTS: return LRESULT(parts.size());
        case SB_SETMINHEIGHT:
            // Only a lower limit: place() takes the larger of this and the scaled default height.
            height = int(wParam);
            place();
            return 0;
        case SB_GETRECT:
            if (part) *reinterpret_cast<RECT*>(lParam) = rectOf(index);
            return part != nullptr;
        case SB_SETICON:
            if (part) part->icon = HICON(lParam);
            repaint();
            return part != nullptr;
        case WM_SETTEXT:
            // The window text is the text of part 0. The view needn't end with a zero, so it is
            // copied to a string, which lives until SendMessage() has returned.
            return SendMessage(window, SB_SETTEXT, 0,
                               LPARAM(std::string(*reinterpret_cast<const std::string_view*>(lParam)).c_str()));
        }
        return Control::message(message, wParam, lParam);
    }

    void setParts(size_t count, const int* rights) {
        // At most 256 parts, as many as the index byte can address. Parts that remain keep their
        // text and icon.
        parts.resize(std::clamp<size_t>(count, 1, 256));
        // With a count of 0 one part remains, and "rights" isn't read at all.
        for (size_t i = 0; i < parts.size() && i < count; ++i)
            parts[i].right = rights[i];
        repaint();
    }

    void created(const CREATESTRUCT& create) override {
        parts[0].text = create.lpszName;
        place();
    }
    void resized() override { place(); }

    // May be called while handling WM_SIZE: setting the same position again sends no further message.
    void place() {
        RECT outer;
        GetClientRect(parent(), &outer);
        // The bar is moved to the bottom with its own height: in a client area 300 high, a bar of
        // 22 starts at 278.
        int own = std::max(height, px(look::statusBar));
        SetWindowPos(window, nullptr, 0, outer.bottom - own, outer.right, own, SWP_NOZORDER | SWP_NOACTIVATE);
    }

    // Only the last part should have the right edge -1, because the next part starts from the
    // stored number. With edges {100, -1} in a bar 300 wide and px(2) = 2, the parts reach from 0
    // to 100 and from 102 to 298. If the edges are out of order, the width becomes 0, not
    // negative.
    RECT rectOf(size_t index) const {
        RECT area = client();
        int left = index ? parts[index - 1].right + px(2) : int(area.left);
        int right = parts[index].right < 0 ? area.right - px(2) : parts[index].right;
        return {left, area.top + px(2), std::max(left, right), area.bottom};
    }

    void paint(HDC dc, const RECT& area) override {
        FillSolidRect(dc, area, themeColor(Color::Face));
        Style::line(dc, {area.left, area.top, area.right, area.top + px(1)});
        for (size_t i = 0; i < parts.size(); ++i) {
            RECT rect = rectOf(i);
            if (parts.size() > 1 && parts[i].framed) paintFrame(dc, rect);
            rect.left += px(4);
            // A part without an icon has the width 0 here and its text isn't shifted.
            if (SIZE size = GetIconSize(parts[i].icon); size.cx) {
                DrawIconEx(dc, rect.left, rect.top + (rect.height() - size.cy) / 2, parts[i].icon);
                rect.left += size.cx + px(4);
            }
            Style::text(dc, rect, parts[i].text, themeColor(Color::ButtonText));
        }
        // Painted last, so that it lies over the last part.
        if (hasStyle(SBARS_SIZEGRIP)) Style::sizeGrip(dc, area);
    }

    // Dark above and to the left, light below and to the right makes the part look sunken. The
    // light lines come later and so get the two corners they share with the dark ones.
    static void paintFrame(HDC dc, const RECT& rect) {
        COLORREF dark = themeColor(Color::ButtonShadow), light = themeColor(Color::ButtonHighlight);
        FillSolidRect(dc, {rect.left, rect.top, rect.right, rect.top + 1}, dark);
        FillSolidRect(dc, {rect.left, rect.top, rect.left + 1, rect.bottom}, dark);
        FillSolidRect(dc, {rect.left, rect.bottom - 1, rect.right, rect.bottom}, light);
        FillSolidRect(dc, {rect.right - 1, rect.top, rect.right, rect.bottom}, light);
    }

    // This is the number of parts, not a list with the value 1.
    std::vector<Part> parts{1};
    int height = 0;
};
} // namespace

void registerStatusBar() { registerControl<StatusBar>("StatusBar"); }
