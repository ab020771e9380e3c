/*
 * Shows a row of tabs with text and optional images, and keeps track of which one is selected.
 * Places aren't stored: rectOf() adds up the widths of the tabs before, and painting, hit tests
 * and TCM_GETITEMRECT all use it. Clicks and keys go through choose(), which asks the parent
 * before the change and tells it afterwards. Messages change the selection directly, without a
 * notification.
 */
#include "platform/windows/controls/tab_control.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "look_tokens.h"
#include "platform/graphics/gdi.h"
#include "platform/graphics/scale.h"
#include "platform/windows/controls/control.h"
#include "platform/windows/controls/control_classes.h"
#include "platform/windows/image_list.h"

namespace {
// Unscaled values, to be passed through px().
constexpr int besideText = 8, betweenTabs = 4, behindImageText = 4;

class TabControl : public Control {
    LRESULT message(UINT message, WPARAM wParam, LPARAM lParam) override {
        int index = int(wParam);
        // Checked once for all messages whose wParam is an index. "item" may be read only in cases
        // where lParam really points to a TCITEM.
        bool found = index >= 0 && index < int(items.size());
        auto* item = reinterpret_cast<TCITEM*>(lParam);
        switch (message) {
        case TCM_GETIMAGELIST: return LRESULT(images);
        case TCM_SETIMAGELIST: repaint(); return LRESULT(std::exchange(images, HIMAGELIST(lParam)));
        case TCM_GETITEMCOUNT: return LRESULT(items.size());
        case TCM_GETITEM:
            // The caller's mask selects the fields in both directions, for reading as for writing.
            if (found) copy(items[size_t(index)], *item, item->mask);
            return found;
        case TCM_SETITEM:
            if (found) copy(*item, items[size_t(index)], item->mask);
            repaint();
            return found;
        case TCM_INSERTITEM:
            index = std::clamp(index, 0, int(items.size()));
            items.insert(items.begin() + index, *item);
            // The same tab stays selected: if 2 is selected, inserting at 1 makes it 3, while
            // inserting at 3 leaves 2. If none was selected, tab 0 becomes the selected one,
            // wherever the new tab was inserted.
            current = current < 0 ? 0 : current + (index <= current);
            repaint();
            return index;
        case TCM_DELETEITEM:
            if (!found) return false;
            items.erase(items.begin() + index);
            // Deleting the selected tab leaves none selected; no neighbour takes its place.
            // Otherwise the index follows its tab: with 3 selected, deleting 1 gives 2.
            if (index == current) current = -1;
            if (index < current) --current;
            repaint();
            return true;
        case TCM_DELETEALLITEMS:
            items.clear();
            current = -1;
            repaint();
            return true;
        case TCM_GETITEMRECT:
            if (found) *reinterpret_cast<RECT*>(lParam) = rectOf(index);
            return found;
        case TCM_GETCURSEL: return current;
        case TCM_SETCURSEL: {
            int old = current;
            // An invalid index, such as -1, clears the selection.
            current = found ? index : -1;
            repaint();
            return old;
        }
        case TCM_HITTEST: return indexAt({GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam)});
        case TCM_ADJUSTRECT: {
            RECT& rect = *reinterpret_cast<RECT*>(lParam);
            int row = px(look::tabHeight);
            // Only the upper edge changes, by the height of the row, since the tabs are always
            // above the page.
            rect.top += wParam ? -row : row;
            return 0;
        }
        case TCM_SETPADDING:
            // In real pixels, unlike the default, so it isn't scaled again. 0 restores the
            // default.
            padding = LOWORD(uintptr_t(lParam));
            repaint();
            return 0;
        }
        return Control::message(message, wParam, lParam);
    }

    // Fields not in the mask keep their value in the target, and so does its own mask.
    static void copy(const TCITEM& from, TCITEM& to, UINT mask) {
        if (mask & TCIF_TEXT) to.pszText = from.pszText;
        if (mask & TCIF_IMAGE) to.iImage = from.iImage;
        if (mask & TCIF_PARAM) to.lParam = from.lParam;
    }

    // ---- places ----

    int imageWidth(const TCITEM& item) const {
        int width = 0;
        if (images && item.iImage >= 0) ImageList_GetIconSize(images, &width, nullptr);
        return width;
    }
    int beside() const { return padding ? padding : px(besideText); }

    // With beside() = 8, px(4) = 4, a text 40 wide and an image of 16, the width is 16 + 40 + 28 =
    // 84; without the image it is 56.
    int widthOf(const TCITEM& item) const {
        int image = imageWidth(item);
        return 2 * beside() + textSize(font(), item.pszText).cx + (image ? image + beside() + px(behindImageText) : 0);
    }

    // The index must be valid. There is a gap only behind tabs without an image: widths of 56, 84
    // with an image, and 56 start at 0, 60 and 144.
    RECT rectOf(int index) const {
        RECT area = client();
        int x = area.left;
        for (int i = 0; i < index; ++i)
            x += widthOf(items[size_t(i)]) + (imageWidth(items[size_t(i)]) ? 0 : px(betweenTabs));
        return {x, area.top, x + widthOf(items[size_t(index)]), area.top + px(look::tabHeight)};
    }

    int indexAt(POINT point) const {
        for (int i = 0; i < int(items.size()); ++i)
            if (rectOf(i).contains(point)) return i;
        return -1;
    }

    // ---- input ----

    void choose(int index) {
        // The range check lets keyDown() pass current - 1 or current + 1 at either end, and count
        // - 1 for an empty row.
        if (index < 0 || index >= int(items.size()) || index == current) return;
        NMHDR header;
        // Sent while "current" is still the old tab, so the parent can ask for it and refuse. Its
        // handler may also destroy the control, and then no member may be touched.
        if (notify(TCN_SELCHANGING, header) || !alive()) return;
        current = index;
        repaint();
        notify(TCN_SELCHANGE, header);
    }

    void pressed(POINT point, unsigned, bool) override {
        int index = indexAt(point);
        // Only a click on the tab already selected takes the focus; a click on another one just
        // selects it. The check for index >= 0 is needed because -1 would equal "current" if none
        // is selected.
        if (index == current && index >= 0 && hasStyle(WS_TABSTOP)) SetFocus(window);
        choose(index);
    }

    void moved(POINT point, unsigned) override {
        int now = indexAt(point);
        if (now == under) return;
        under = now;
        repaint();
    }
    void left() override { under = -1; }

    bool keyDown(int key) override {
        int count = int(items.size());
        switch (key) {
        case VK_LEFT: choose(current - 1); return true;
        case VK_RIGHT: choose(current + 1); return true;
        case VK_HOME: choose(0); return true;
        case VK_END: choose(count - 1); return true;
        }
        return false;
    }
    // Otherwise a dialog would use the arrow keys to move the focus.
    UINT dialogCode(const MSG*) const override { return DLGC_WANTARROWS; }

    // ---- painting ----

    void paint(HDC dc, const RECT& area) override {
        fillGround(dc, area, WM_CTLCOLORSTATIC, Color::Face, Color::ButtonText);
        int bottom = area.top + px(look::tabHeight);
        // Drawn before the tabs, whose rectangles include this line.
        FillSolidRect(dc, {area.left, bottom - px(1), area.right, bottom}, themeColor(Color::ButtonHighlight));
        for (int i = 0; i < int(items.size()); ++i) {
            const TCITEM& item = items[size_t(i)];
            RECT rect = rectOf(i), text = rect;
            if (int image = imageWidth(item)) {
                ImageList_Draw(images, item.iImage, dc, rect.left + beside(), rect.top + px(4));
                // What remains for the text is as wide as a tab without an image: of 0 to 84 in
                // the example at widthOf(), 24 to 80.
                text.left += image + beside();
                text.right -= px(behindImageText);
            }
            LookState state;
            state.hot = i == under;
            state.disabled = !enabled();
            Style::tab(dc, rect, text, item.pszText, i == current, state);
            if (i == current && focused())
                Style::focusFrame(dc, {text.left + 3, text.top + 2, text.right - 3, text.bottom - 3},
                                  themeColor(Color::ButtonText));
        }
    }

    std::vector<TCITEM> items;
    HIMAGELIST images = nullptr;
    // -1 means no tab, for the selected one as well as for the one under the mouse.
    int current = -1, under = -1, padding = 0;
};
} // namespace

void registerTabControl() { registerControl<TabControl>("TabControl"); }
