#include "platform/windows/controls/item_view.h"

#include "platform/base/message_queue.h"
#include "platform/graphics/scale.h"
#include "platform/graphics/text.h"
#include "platform/windows/item_drag.h"

namespace {
constexpr int besideName = 4;
}

void ItemView::created(const CREATESTRUCT&) {
    // WS_CLIPCHILDREN, so that painting the view doesn't draw over its header or edit field.
    SetWindowLong(window, GWL_STYLE, intptr_t(style() | WS_CLIPCHILDREN));
    down.attachWithBar(window);
    across.attachWithBar(window);
}

void ItemView::changed() {
    if (unsettled) return;
    unsettled = true;
    repaint();
}

void ItemView::settle() {
    if (settling) return;
    settling = true;
    // Repeated, since a scroll bar that appears or disappears changes the space for the other one.
    for (int turn = 0; unsettled && turn < 3; ++turn) {
        unsettled = false;
        arrange();
    }
    unsettled = false;
    settling = false;
}

// Called by each painting, since that follows whatever moves items: scrolling, sorting, and items that come or go.
void ItemView::placeEditor() {
    if (!editor) return;
    if (const auto place = editorPlace())
        SetWindowPos(editor, nullptr, place->left, place->top, 0, 0, SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
    else
        PostMessage(editor, WM_KILLFOCUS);
}

LRESULT ItemView::message(UINT message, WPARAM wParam, LPARAM lParam) {
    POINT point{GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam)};
    switch (message) {
    case WM_SETFOCUS:
        keysAreNew = true;
        SetTimer(window, keysTimer, GetDoubleClickTime());
        break;
    case WM_PAINT:
        settle();
        placeEditor();
        break;
    case WM_VSCROLL:
        cancelEdit();
        if (down.message(wParam, lineHeight())) repaint();
        return 0;
    case WM_HSCROLL:
        cancelEdit();
        if (across.message(wParam, px(lineWidth()))) {
            changed();
            repaint();
        }
        return 0;
    case WM_MOUSEWHEEL:
        cancelEdit();
        settle();
        if (down.last() ? down.wheel(wParam, 3 * lineHeight()) : across.wheel(wParam, px(3 * lineWidth()))) {
            changed();
            repaint();
        }
        return 0;
    case WM_RBUTTONDOWN:
        cancelEdit();
        tip.relay(window, message, lParam);
        SetFocus(window);
        settle();
        if (alive()) waitForDrag(2, point), rightPressed(point);
        return 0;
    case WM_RBUTTONUP: {
        bool clicked = draggedButton == 2;
        if (clicked) ReleaseCapture();
        if (!clicked || rightClicked(point) || !alive()) return 0;
        break;
    }
    case WM_LBUTTONDOWN:
    case WM_LBUTTONDBLCLK:
        cancelEdit();
        tip.relay(window, message, lParam);
        settle();
        break;
    case WM_MOUSEMOVE: {
        settle();
        LRESULT result = Control::message(message, wParam, lParam);
        if (alive() && !draggedButton) tip.relay(window, message, lParam);
        return result;
    }
    }
    return Control::message(message, wParam, lParam);
}

RECT ItemView::nameBox(int left, const RECT& row, int textWidth) {
    return {left, row.top + px(1), left + textWidth + 2 * px(besideName), row.bottom - px(1)};
}

void ItemView::paintName(HDC dc, const RECT& box, std::string_view name, COLORREF color) {
    // One pixel wider, since the measured width is rounded down.
    Style::text(dc, {box.left + px(besideName), box.top, box.right - px(besideName) + 1, box.bottom}, name, color,
                DT_NOPREFIX);
}

// ---- drags and slow clicks --------------------------------------------------------------------------------------

void ItemView::waitForDrag(int button, POINT point) {
    SetCapture(window);
    draggedButton = button;
    pressedAt = point;
}

void ItemView::moved(POINT point, unsigned) {
    if (!draggedButton || !isItemDrag(pressedAt, point)) return;
    int button = draggedButton;
    ReleaseCapture(); // the drag captures the pointer itself
    dragStarts(button, pressedAt);
}

void ItemView::released(POINT, unsigned) {
    if (draggedButton == 1) ReleaseCapture();
}

void ItemView::waitForEdit() { SetTimer(window, editTimer, GetDoubleClickTime()); }

void ItemView::timer(uintptr_t id) {
    if (id == keysTimer) {
        KillTimer(window, keysTimer);
        keysAreNew = false;
    }
    if (id != editTimer) return;
    cancelEdit();
    if (focused() && !GetCapture()) editByClick(); // an open menu holds the mouse
}

UINT ItemView::dialogCode(const MSG*) const { return DLGC_WANTARROWS | DLGC_WANTCHARS; }
