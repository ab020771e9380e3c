#include "platform/windows/controls/in_place_edit.h"

#include <algorithm>
#include <map>

#include "platform/base/message_queue.h"
#include "platform/graphics/scale.h"
#include "platform/windows/controls/control.h"
#include "platform/windows/controls/edit.h"

namespace {
constexpr int besideText = 12, leastWidth = 40;

struct Running {
    WNDPROC procedure; // the original procedure of the edit field
    std::function<void(bool, const std::string&)> done;
};
std::map<HWND, Running>& running() {
    static std::map<HWND, Running> all;
    return all;
}

void fitWidth(HWND field) {
    RECT area, place;
    HWND owner = GetParent(field);
    GetClientRect(owner, &area);
    GetWindowRect(field, &place);
    POINT corner{place.left, place.top};
    ScreenToClient(owner, &corner);
    int text = textSize(HFONT(SendMessage(field, WM_GETFONT)), GetWindowText(field)).cx + px(besideText);
    int most = std::max<int>(px(leastWidth), area.right - corner.x);
    SetWindowPos(field, nullptr, 0, 0, std::clamp(std::max<int>(text, place.width()), px(leastWidth), most),
                 place.height(), SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
}

// Removes the entry first: destroying the field takes away its focus, which calls this function again.
void finish(HWND field, bool accepted) {
    auto found = running().find(field);
    if (found == running().end()) return;
    auto done = std::move(found->second.done);
    std::string text = GetWindowText(field);
    HWND owner = GetParent(field);
    bool hadFocus = GetFocus() == field;
    SetWindowLong(field, GWL_WNDPROC, reinterpret_cast<intptr_t>(found->second.procedure));
    running().erase(found);
    DestroyWindow(field);
    if (hadFocus) SetFocus(owner);
    done(accepted, text);
}

LRESULT procedure(HWND field, UINT message, WPARAM wParam, LPARAM lParam) {
    WNDPROC own = running().at(field).procedure;
    switch (message) {
    case WM_GETDLGCODE: return DLGC_WANTALLKEYS | DLGC_WANTCHARS | DLGC_WANTARROWS;
    case WM_KEYDOWN:
        if (wParam != VK_RETURN && wParam != VK_ESCAPE) break;
        finish(field, wParam == VK_RETURN);
        return 0;
    case WM_KILLFOCUS: {
        LRESULT result = CallWindowProc(own, field, message, wParam, lParam);
        finish(field, IsWindowVisible(GetParent(field)));
        return result;
    }
    case WM_NCDESTROY: running().erase(field); break;
    }
    LRESULT result = CallWindowProc(own, field, message, wParam, lParam);
    if (message == WM_CHAR && running().contains(field)) fitWidth(field);
    return result;
}
} // namespace

HWND editInPlace(HWND owner, std::string_view text, const InPlaceEdit& options,
                 std::function<void(bool accepted, const std::string& text)> done) {
    const RECT& place = options.place;
    HWND field = CreateWindowEx(0, "Edit", text, WS_CHILD | WS_BORDER | ES_AUTOHSCROLL, place.left, place.top,
                                place.width(), place.height(), owner, uintptr_t(options.id), nullptr);
    if (!field) return nullptr;
    SendMessage(field, WM_SETFONT, WPARAM(SendMessage(owner, WM_GETFONT)));
    SendMessage(field, EM_SETMARGINS, 0, MAKELPARAM(px(4), px(4)));
    SendMessage(field, EM_SETSEL, 0, options.selected == std::string::npos ? -1 : LPARAM(options.selected));
    WNDPROC own = reinterpret_cast<WNDPROC>(GetWindowLong(field, GWL_WNDPROC));
    running()[field] = {own, std::move(done)};
    SetWindowLong(field, GWL_WNDPROC, reinterpret_cast<intptr_t>(procedure));
    SetWindowPos(field, HWND_TOP, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE | SWP_SHOWWINDOW);
    fitWidth(field);
    SetFocus(field);
    return field;
}
