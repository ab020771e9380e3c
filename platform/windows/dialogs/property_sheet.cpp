#include "platform/windows/dialogs/property_sheet.h"

#include <algorithm>
#include <map>
#include <memory>
#include <set>

#include "Platform_texts_ids.h"
#include "look_tokens.h"
#include "platform/base/message_queue.h"
#include "platform/graphics/scale.h"
#include "platform/windows/controls/control.h"
#include "platform/windows/controls/tab_control.h"
#include "platform/windows/dialogs/dialog_window.h"
#include "platform/windows/resources.h"

namespace {
constexpr int aboveTabs = 7, belowTabs = 10, belowButtons = 7;

class Sheet {
public:
    explicit Sheet(const PROPSHEETHEADER& header)
        : header(header)
        , windows(header.pages.size()) {}

    void build(HWND dialog) {
        window = dialog;
        fitToPages();
        RECT area;
        GetClientRect(window, &area);
        int margin = px(look::spaceMarginSheet), top = isChild() ? 0 : px(aboveTabs);
        tabs = addControl("TabControl", {}, ID_SHEET_TABS, WS_TABSTOP | WS_CLIPSIBLINGS,
                          {margin, top, area.right - margin, top + px(look::tabHeight)});
        for (size_t i = 0; i < header.pages.size(); ++i) {
            TCITEM item;
            item.pszText = header.pages[i].description.title;
            SendMessage(tabs, TCM_INSERTITEM, i, LPARAM(&item));
        }
        addButtons(area);
        show(std::clamp(header.nStartPage, 0, std::max(0, int(windows.size()) - 1)));
    }

    // Returns true if the message was handled; `answer` is the result for the sender.
    bool message(UINT message, WPARAM wParam, LPARAM lParam, LRESULT& answer) {
        switch (message) {
        case PSM_SETCURSEL: answer = show(int(wParam)); return true;
        case PSM_CHANGED: changedPages.insert(HWND(wParam)); return showChanges();
        case PSM_UNCHANGED: changedPages.erase(HWND(wParam)); return showChanges();
        case PSM_APPLY: answer = apply(); return true;
        case PSM_PRESSBUTTON: press(wParam); return true;
        case PSM_GETTABCONTROL: answer = LRESULT(tabs); return true;
        case PSM_GETCURRENTPAGEHWND: answer = LRESULT(pageWindow(current)); return true;
        case PSM_GETPAGEHWND: answer = LRESULT(pageWindow(int(wParam))); return true;
        case WM_COMMAND: return command(LOWORD(wParam));
        case WM_NOTIFY: return notice(*reinterpret_cast<const NMHDR*>(lParam), answer);
        }
        return false;
    }

    void nextPage(int step) {
        int count = int(windows.size());
        if (count) show((current + step + count) % count);
    }

private:
    void fitToPages() {
        SIZE page{0, 0};
        for (const PROPSHEETPAGE& each : header.pages) {
            DialogTemplate description = each.description;
            description.flags |= DialogTemplate::Page;
            SIZE size = dialogSize(description);
            page = {std::max(page.cx, size.cx), std::max(page.cy, size.cy)};
        }
        SIZE frame = dialogFrameSize(isChild());
        int bars = isChild() ? 0 : px(aboveTabs) + px(look::spaceGroup) + px(look::buttonHeight) + px(belowButtons);
        int width = page.cx + 2 * px(look::spaceMarginSheet) + frame.cx;
        int height = px(look::tabHeight) + px(belowTabs) + page.cy + bars + frame.cy;
        RECT place = isChild() ? RECT{0, 0, width, height} : placeOfDialog(GetParent(window), {width, height});
        SetWindowPos(window, nullptr, place.left, place.top, width, height, SWP_NOZORDER | SWP_NOACTIVATE);
    }

    bool isChild() const { return header.dwFlags & PSH_CHILD; }
    HWND pageWindow(int index) const {
        return index >= 0 && size_t(index) < windows.size() ? windows[size_t(index)] : nullptr;
    }

    HWND addControl(std::string_view windowClass, std::string_view text, int id, DWORD style, const RECT& place) {
        return CreateWindowEx(0, windowClass, text, WS_CHILD | WS_VISIBLE | style, place.left, place.top, place.width(),
                              place.height(), window, uintptr_t(id), nullptr);
    }

    void addButtons(const RECT& area) {
        const struct {
            int id;
            UINT text;
            DWORD style;
        } buttons[] = {{IDOK, Platform_ids::OkText, BS_DEFPUSHBUTTON},
                       {IDCANCEL, Platform_ids::CancelText, 0},
                       {ID_APPLY_NOW, Platform_ids::ApplyText, WS_DISABLED}};
        int count = header.dwFlags & PSH_NOAPPLYNOW ? 2 : 3, width = px(look::buttonWidth);
        int bottom = area.bottom - px(belowButtons), x = area.right - px(look::spaceMarginSheet);
        x -= count * width + (count - 1) * px(look::spaceInline);
        for (int i = 0; i < count; ++i, x += width + px(look::spaceInline)) {
            std::string text = LoadString(platformResources(), buttons[i].text);
            HWND button = addControl("Button", text, buttons[i].id, WS_TABSTOP | buttons[i].style,
                                     {x, bottom - px(look::buttonHeight), x + width, bottom});
            if (isChild()) ShowWindow(button, SW_HIDE);
        }
        SendMessage(window, DM_SETDEFID, isChild() ? 0 : IDOK);
    }

    // ---- pages ----

    LRESULT tell(int index, int code) const {
        NMHDR notice{window, uintptr_t(GetDlgCtrlID(window)), code};
        HWND page = pageWindow(index);
        return page ? SendMessage(page, WM_NOTIFY, notice.idFrom, LPARAM(&notice)) : 0;
    }

    bool create(int index) {
        const PROPSHEETPAGE& page = header.pages[size_t(index)];
        DialogTemplate description = page.description;
        description.flags |= DialogTemplate::Page;
        HWND made = page.create
                        ? page.create(window)
                        : CreateDialogIndirectParam(description, page.hInstance, window, page.pfnDlgProc, page.lParam);
        if (!made) return false;
        windows[size_t(index)] = made;
        RECT strip, own;
        GetWindowRect(tabs, &strip);
        GetWindowRect(made, &own);
        POINT corner{strip.left, strip.bottom + px(belowTabs)};
        ScreenToClient(window, &corner);
        // Behind the tabs in the order of the Tab key.
        SetWindowPos(made, tabs, corner.x, corner.y, own.width(), own.height(), SWP_NOACTIVATE);
        return true;
    }

    bool show(int index) {
        if (index < 0 || size_t(index) >= windows.size()) return false;
        if (index == current) return true;
        bool allowed = !tell(current, PSN_KILLACTIVE) && (windows[size_t(index)] || create(index));
        if (allowed) {
            HWND before = pageWindow(current);
            // The focused control may have been disabled, and then no window has the focus.
            const bool isFocusLost = !GetFocus() && GetActiveWindow() == GetTopLevel(window);
            bool hadFocus = isFocusLost || (before && IsChild(before, GetFocus()));
            if (tell(index, PSN_SETACTIVE) < 0 && before) {
                tell(current, PSN_SETACTIVE);
                SendMessage(tabs, TCM_SETCURSEL, WPARAM(current));
                return false;
            }
            current = index;
            ShowWindow(pageWindow(index), SW_SHOWNA);
            if (before) ShowWindow(before, SW_HIDE);
            if (hadFocus || !before) focusControl(GetNextDlgTabItem(pageWindow(index), nullptr, false));
        }
        SendMessage(tabs, TCM_SETCURSEL, WPARAM(current));
        return allowed;
    }

    bool apply() {
        if (tell(current, PSN_KILLACTIVE)) return false;
        for (int i = 0; i < int(windows.size()); ++i) {
            if (tell(i, PSN_APPLY) == PSNRET_NOERROR) continue;
            show(i);
            return false;
        }
        changedPages.clear();
        return showChanges();
    }

    // ---- buttons and tabs ----

    bool showChanges() const {
        const HWND button = GetDlgItem(window, ID_APPLY_NOW);
        // Moves the focus, since a disabled button can't handle keys.
        if (changedPages.empty() && GetFocus() == button) focusControl(GetDlgItem(window, IDOK));
        EnableWindow(button, !changedPages.empty());
        return true;
    }

    void press(WPARAM which) const {
        int id = which == PSBTN_OK ? int(IDOK) : which == PSBTN_CANCEL ? int(IDCANCEL) : int(ID_APPLY_NOW);
        SendMessage(window, WM_COMMAND, WPARAM(id), LPARAM(GetDlgItem(window, id)));
    }

    bool command(int id) {
        switch (id) {
        case IDOK:
            if (apply() && !isChild()) EndDialog(window, IDOK);
            return true;
        case ID_APPLY_NOW: apply(); return true;
        case IDCANCEL:
            // In an embedded sheet, Escape closes the surrounding dialog.
            if (isChild()) {
                SendMessage(GetParent(window), WM_COMMAND, IDCANCEL);
                return true;
            }
            if (tell(current, PSN_QUERYCANCEL)) return true;
            for (int i = 0; i < int(windows.size()); ++i)
                tell(i, PSN_RESET);
            EndDialog(window, IDCANCEL);
            return true;
        }
        return false;
    }

    bool notice(const NMHDR& notice, LRESULT& answer) {
        if (notice.hwndFrom != tabs || notice.code != TCN_SELCHANGE) return false;
        show(int(SendMessage(tabs, TCM_GETCURSEL)));
        answer = 0;
        return true;
    }

    PROPSHEETHEADER header;
    std::vector<HWND> windows;
    std::set<HWND> changedPages;
    HWND window = nullptr, tabs = nullptr;
    int current = -1;
};

std::map<HWND, std::unique_ptr<Sheet>>& sheets() {
    static std::map<HWND, std::unique_ptr<Sheet>> all;
    return all;
}
Sheet* sheetOf(HWND window) {
    auto found = sheets().find(window);
    return found == sheets().end() ? nullptr : found->second.get();
}

intptr_t procedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_INITDIALOG) {
        sheets()[window] = std::move(*reinterpret_cast<std::unique_ptr<Sheet>*>(lParam));
        sheetOf(window)->build(window);
        return false;
    }
    if (message == WM_NCDESTROY) sheets().erase(window);
    Sheet* sheet = sheetOf(window);
    LRESULT answer = 0;
    if (!sheet || !sheet->message(message, wParam, lParam, answer)) return false;
    if (IsWindow(window)) SetWindowLong(window, DWL_MSGRESULT, answer);
    return true;
}
} // namespace

HWND CreatePropertySheet(const PROPSHEETHEADER& header) {
    DialogTemplate frame;
    frame.flags = header.dwFlags & PSH_CHILD ? UINT(DialogTemplate::Page) : 0;
    frame.title = header.pszCaption;
    auto sheet = std::make_unique<Sheet>(header);
    return CreateDialogIndirectParam(frame, nullptr, header.hwndParent, procedure, LPARAM(&sheet));
}

intptr_t RunPropertySheet(HWND window, const std::function<bool(MSG&)>& beforeKeys) {
    return RunModalDialog(window, [&](MSG& message) {
        if (beforeKeys && beforeKeys(message)) return true;
        Sheet* sheet = sheetOf(window);
        const int step = PageStepOf(message);
        if (sheet && step) sheet->nextPage(step);
        return sheet && step;
    });
}

int PageStepOf(const MSG& message) {
    if (message.message != WM_KEYDOWN || GetKeyState(VK_CONTROL) >= 0) return 0;
    if (message.wParam == VK_TAB) return GetKeyState(VK_SHIFT) < 0 ? -1 : 1;
    return message.wParam == VK_NEXT ? 1 : message.wParam == VK_PRIOR ? -1 : 0;
}
