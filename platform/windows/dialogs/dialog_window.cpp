/*
 * Turns a dialog template into a window with controls and answers the messages that the dialog
 * procedure leaves. CreateDialogIndirectParam() measures the template, places the window and
 * creates it; created() then adds the controls, and WM_INITDIALOG follows when they exist.
 * Messages go to the procedure first, then to the frame, then to the defaults here. Paging,
 * pictures and resizing share `placed`, which pairs each control with its template element in
 * layout order.
 */
#include "platform/windows/dialogs/dialog_window.h"

#include <algorithm>

#include "look_tokens.h"
#include "platform/base/locale.h"
#include "platform/graphics/gdi.h"
#include "platform/graphics/scale.h"
#include "platform/graphics/text.h"
#include "platform/windows/controls/button.h"
#include "platform/windows/controls/static_control.h"
#include "platform/windows/controls/up_down.h"
#include "platform/windows/desktop_link.h"
#include "platform/windows/dialogs/dialog_layout.h"
#include "platform/windows/icon.h"
#include "platform/windows/resources.h"

namespace {
class FontRuler : public TextRuler {
public:
    int width(std::string_view text, bool strong) const override {
        return textSize(strong ? GetStrongInterfaceFont() : GetInterfaceFont(), withoutPrefix(text)).cx;
    }
    // Lets DrawText() wrap the text without drawing and divides the height by that of a line: 45
    // at a line height of 15 gives 3. The limits of 1 avoid a division by zero and give an empty
    // text one line.
    int lineCount(std::string_view text, int width) const override {
        HDC dc = CreateCompatibleDC(nullptr);
        HFONT old = SelectObject(dc, GetInterfaceFont());
        RECT rect{0, 0, width, 0};
        DrawText(dc, text, &rect, DT_CALCRECT | DT_WORDBREAK);
        SelectObject(dc, old);
        DeleteDC(dc);
        return std::max(1, int(rect.height()) / std::max(textLineHeight(nullptr), 1));
    }
};

// The size in a template is that of the whole window.
SIZE leastClient(const DialogTemplate& description) {
    SIZE frame = dialogFrameSize(description.flags & DialogTemplate::Page);
    return {px(description.width) - frame.cx, px(description.height) - frame.cy};
}

// Limited to the width of the screen with the active window; resizable dialogs also to its height.
SIZE mostClient(const DialogTemplate& description) {
    // A width given by the template goes before the limit of the screen, for pages too. The height
    // stays open.
    if (description.mostWidth) return {px(description.mostWidth), anySize.cy};
    if (description.flags & DialogTemplate::Page) return anySize;
    const RECT screen = GetWorkArea(GetActiveWindow());
    const SIZE frame = dialogFrameSize(false);
    const bool isResizable = description.flags & DialogTemplate::Resizable;
    return {screen.width() - frame.cx, isResizable ? screen.height() - frame.cy : anySize.cy};
}

// For these messages, the dialog procedure's return value is the result itself.
bool answersDirectly(UINT message) {
    // The WM_CTLCOLOR messages have consecutive numbers, so the range also covers WM_CTLCOLORDLG,
    // whose brush paint() asks for.
    return (message >= WM_CTLCOLOREDIT && message <= WM_CTLCOLORSTATIC) || message == WM_COMPAREITEM ||
           message == WM_INITDIALOG;
}
} // namespace

SIZE dialogSize(const DialogTemplate& description) {
    openDesktop(); // if the program's first window is a dialog, the scale of the screen isn't known yet
    SIZE size = layOutDialog(description, leastClient(description), FontRuler(), mostClient(description)).size;
    SIZE frame = dialogFrameSize(description.flags & DialogTemplate::Page);
    return {size.cx + frame.cx, size.cy + frame.cy};
}

// ---- building ---------------------------------------------------------------------------------------------------

void Dialog::created(const CREATESTRUCT& create) {
    // `start` lives on the stack of CreateDialogIndirectParam(), so its values are copied. The
    // procedure is set before addControls(), so it can already get messages while the controls are
    // created.
    const Start& start = *static_cast<const Start*>(create.lpCreateParams);
    description = start.description;
    module = start.module;
    procedure = start.procedure;
    addControls();
    showPage(0);
    addPictures(module);
}

void Dialog::addControls() {
    // The same layout call as in dialogSize(), so that the controls fit the window that was
    // measured there.
    DialogLayout layout = layOutDialog(description, leastClient(description), FontRuler(), mostClient(description));
    for (const PlacedControl& control : layout.controls) {
        const DialogElement& element = *control.element;
        const RECT& place = control.place;
        bool heading = element.kind == DialogElement::Group;
        DWORD style = heading ? WS_CHILD | WS_VISIBLE | SS_HEADING : element.style;
        // A text such as "#12" names a picture. The control starts without text, and addPictures()
        // gives it the picture later.
        std::string_view text = element.text.starts_with('#') ? std::string_view() : element.text;
        HWND child = CreateWindowEx(0, heading ? "Static" : element.windowClass, text, style, place.left, place.top,
                                    place.width(), place.height(), window, uintptr_t(intptr_t(element.id)), nullptr);
        // The pointer leads into `description`, whose elements must therefore stay where they are
        // while the dialog exists. placeControls() relies on the order being that of the layout.
        placed.emplace_back(child, &element);
        if (element.windowClass == "Button" && (element.style & BS_TYPEMASK) == BS_DEFPUSHBUTTON)
            defaultId = element.id;
    }
}

namespace {
const DialogElement* pagesIn(const std::vector<DialogElement>& elements) {
    for (const DialogElement& each : elements) {
        if (each.kind == DialogElement::Pages) return &each;
        if (const DialogElement* inside = pagesIn(each.children)) return inside;
    }
    return nullptr;
}

// Compares addresses, not contents, and looks at every depth below the container. The container
// itself doesn't count.
bool holds(const DialogElement& container, const DialogElement* wanted) {
    return std::ranges::any_of(container.children,
                               [wanted](const DialogElement& each) { return &each == wanted || holds(each, wanted); });
}
} // namespace

bool Dialog::showPage(int index) {
    const DialogElement* pages = pagesIn(description.children);
    if (!pages || index < 0 || size_t(index) >= pages->children.size()) return false;
    for (auto [child, element] : placed) {
        // Controls outside the pages are left as they are.
        if (!holds(*pages, element)) continue;
        // Goes by the style in the template: a control without WS_VISIBLE stays hidden even on its
        // own page.
        const bool seen = element->style & WS_VISIBLE && holds(pages->children[size_t(index)], element);
        ShowWindow(child, seen ? SW_SHOWNA : SW_HIDE);
    }
    return true;
}

bool ShowDialogPage(HWND window, int index) {
    auto* dialog = controlAs<Dialog>(window);
    return dialog && dialog->showPage(index);
}

void Dialog::addPictures(HMODULE library) {
    // This also runs on WM_SYSCOLORCHANGE, so the pictures of the last run are released before new
    // ones are loaded.
    freePictures();
    for (auto [child, element] : placed) {
        // The program may have destroyed a control since it was placed.
        if (!element->text.starts_with('#') || !IsWindow(child)) continue;
        UINT id = UINT(parseInteger(std::string_view(element->text).substr(1)));
        bool button = element->windowClass == "Button";
        bool icon = button ? element->style & BS_ICON : (element->style & SS_TYPEMASK) == SS_ICON;
        if (icon)
            icons.push_back(LoadIcon(library, id));
        else
            bitmaps.push_back(LoadBitmap(library, id));
        SendMessage(child, button ? UINT(BM_SETIMAGE) : UINT(STM_SETIMAGE), 0,
                    icon ? LPARAM(icons.back()) : LPARAM(bitmaps.back()));
    }
}

// The dialog owns the pictures, not the controls. Clearing the lists keeps a later call from
// freeing a handle twice.
void Dialog::freePictures() {
    for (HICON icon : icons)
        DestroyIcon(icon);
    for (HBITMAP bitmap : bitmaps)
        DeleteObject(bitmap);
    icons.clear();
    bitmaps.clear();
}

// When the user resizes a dialog, its controls are laid out again.
void Dialog::placeControls() {
    if (!(description.flags & DialogTemplate::Resizable)) return;
    const SIZE room{client().width(), client().height()};
    // The client area is both the least and the most, so the layout has to fill it.
    DialogLayout layout = layOutDialog(description, room, FontRuler(), room);
    HDWP moves = BeginDeferWindowPos(int(placed.size()));
    // Controls and places are matched by index, as both come from the layout of the same template.
    for (size_t i = 0; i < placed.size() && i < layout.controls.size(); ++i) {
        const RECT& place = layout.controls[i].place;
        if (place.empty()) continue;
        moves = DeferWindowPos(moves, placed[i].first, nullptr, place.left, place.top, place.width(), place.height(),
                               SWP_NOZORDER | SWP_NOACTIVATE);
    }
    EndDeferWindowPos(moves);
    // Moves up-down controls back into their fields, including those added by the program.
    for (HWND child = GetWindow(window, GW_CHILD); child; child = GetWindow(child, GW_HWNDNEXT)) {
        if (GetClassName(child) != "UpDown") continue;
        // An up-down control aligns itself when it gets its buddy, so setting the same field again
        // moves it. This is limited to fields from the template, which are the ones moved above.
        const HWND field = HWND(SendMessage(child, UDM_GETBUDDY));
        if (std::ranges::any_of(placed, [&](const auto& each) { return each.first == field; }))
            SendMessage(child, UDM_SETBUDDY, WPARAM(field));
    }
}

// ---- messages ---------------------------------------------------------------------------------------------------

bool Dialog::ask(UINT message, WPARAM wParam, LPARAM lParam, LRESULT& answer) {
    if (!procedure) return false;
    // Cleared first, so that a procedure which returns true without setting a result gives 0 and
    // not the result of an earlier message.
    SetWindowLong(window, DWL_MSGRESULT, 0);
    answer = procedure(window, message, wParam, lParam);
    // WM_INITDIALOG counts as answered even with 0, since 0 is a valid reply there: the procedure
    // doesn't want the focus to be set. For the others, 0 means no answer.
    if (answersDirectly(message)) return answer != 0 || message == WM_INITDIALOG;
    if (!answer) return false;
    // The procedure may have destroyed the window, and then there is no result to read.
    answer = alive() ? GetWindowLong(window, DWL_MSGRESULT) : 0;
    return true;
}

LRESULT Dialog::message(UINT message, WPARAM wParam, LPARAM lParam) {
    LRESULT answer = 0;
    if (ask(message, wParam, lParam, answer) || frameMessage(message, wParam, lParam, answer)) return answer;
    return ownMessage(message, wParam, lParam);
}

LRESULT Dialog::ownMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case DM_GETDEFID: return defaultId;
    case DM_SETDEFID:
        // The old default button loses its look before the new one gets it. If both ids are the
        // same, both rounds set BS_DEFPUSHBUTTON. The mask clears the lowest four bits, which hold
        // the button's type, and keeps the other low style bits.
        for (int id : {defaultId, int(wParam)}) {
            HWND button = GetDlgItem(window, id);
            DWORD bits = DWORD(GetWindowLong(button, GWL_STYLE)) & 0xFFF0;
            if (button)
                SendMessage(button, BM_SETSTYLE, bits | (id == int(wParam) ? BS_DEFPUSHBUTTON : BS_PUSHBUTTON), 1);
        }
        defaultId = int(wParam);
        return true;
    // With lParam set, wParam is the window to focus; otherwise it tells whether to go backwards.
    case WM_NEXTDLGCTL: SetFocus(lParam ? HWND(wParam) : GetNextDlgTabItem(window, GetFocus(), wParam)); return 0;
    case WM_CLOSE: cancel(); return 0;
    case WM_SETFOCUS:
        if (HWND first = GetNextDlgTabItem(window, nullptr, false)) SetFocus(first);
        return 0;
    case WM_SIZE: placeControls(); return 0;
    case WM_GETMINMAXINFO:
        if (description.flags & DialogTemplate::Resizable) {
            // The user can't make the dialog smaller than its first layout.
            SIZE size = dialogSize(description);
            reinterpret_cast<MINMAXINFO*>(lParam)->ptMinTrackSize = {size.cx, size.cy};
        }
        return 0;
    case WM_SYSCOLORCHANGE: addPictures(module); return 0;
    case WM_NCDESTROY: freePictures(); break;
    case WM_GETDLGCODE: return 0;
    }
    return Control::message(message, wParam, lParam);
}

// Closing a dialog has the effect of its Cancel button, if that is enabled.
void Dialog::cancel() const {
    // A dialog without a Cancel button still gets the command, with a null handle. Only a button
    // that exists and is disabled stops it.
    HWND button = GetDlgItem(window, IDCANCEL);
    if (!button || IsWindowEnabled(button))
        SendMessage(window, WM_COMMAND, MAKEWPARAM(IDCANCEL, BN_CLICKED), LPARAM(button));
}

void Dialog::paint(HDC dc, const RECT& area) {
    auto brush = HBRUSH(SendMessage(window, WM_CTLCOLORDLG, WPARAM(dc), LPARAM(window)));
    FillRect(dc, area, brush ? brush : themeBrush(Color::Face));
    for (const DialogElement& element : description.children) {
        if (element.kind != DialogElement::Buttons || !(element.flags & DialogElement::Line)) continue;
        // Counted from the bottom: one button height with a margin above and below, then the line
        // itself.
        int y = area.bottom - px(2 * look::spaceMargin + look::buttonHeight) - px(look::lineWidth);
        Style::line(dc, {area.left, y, area.right, y + px(look::lineWidth)});
    }
}

// ---- creating and running ---------------------------------------------------------------------------------------

RECT placeOfDialog(HWND owner, SIZE size) {
    RECT around = GetWorkArea(owner), screen = around;
    if (owner && IsWindowVisible(owner)) GetWindowRect(owner, &around);
    // Centres on the owner: with left 1250, width 900 and a dialog 400 wide, x is 1250 + 250 =
    // 1500.
    int x = around.left + (around.width() - size.cx) / 2, y = around.top + (around.height() - size.cy) / 2;
    // If the dialog is larger than the screen, the inner max() keeps the upper limit from falling
    // below the lower one, and the left edge stays on the screen.
    x = std::clamp<int>(x, screen.left, std::max<int>(screen.left, screen.right - size.cx));
    y = std::clamp<int>(y, screen.top, std::max<int>(screen.top, screen.bottom - size.cy));
    return {x, y, x + size.cx, y + size.cy};
}

HWND CreateDialogIndirectParam(const DialogTemplate& description, HMODULE module, HWND parent, DLGPROC procedure,
                               LPARAM parameter) {
    bool page = description.flags & DialogTemplate::Page;
    SIZE size = dialogSize(description);
    // A popup is owned by a top-level window, so a control given as the parent is replaced by its
    // window. A page stays a child of the parent itself.
    HWND owner = page || !parent ? parent : GetTopLevel(parent);
    RECT place = page ? RECT{0, 0, size.cx, size.cy} : placeOfDialog(owner, size);
    DWORD style = page ? WS_CHILD : WS_POPUP | WS_CAPTION;
    if (!page && !(description.flags & DialogTemplate::NoClose)) style |= WS_SYSMENU;
    if (description.flags & (DialogTemplate::Resizable | DialogTemplate::Anchored)) style |= WS_THICKFRAME;
    Dialog::Start start{description, module, procedure, parameter};
    HWND dialog = CreateWindowEx(WS_EX_CONTROLPARENT, "Dialog", description.title, style | WS_CLIPCHILDREN, place.left,
                                 place.top, place.width(), place.height(), owner, 0, &start);
    if (!dialog) return nullptr;
    // A function rather than a value, because WM_INITDIALOG may change which control comes first.
    const auto first = [dialog] { return GetNextDlgTabItem(dialog, nullptr, false); };
    const bool wantsFocus = SendMessage(dialog, WM_INITDIALOG, WPARAM(first()), parameter);
    // For a group of radio buttons, the focus goes to the one that WM_INITDIALOG has checked.
    if (wantsFocus && IsWindow(dialog) && !page) focusControl(first());
    // The procedure may have destroyed the dialog during WM_INITDIALOG.
    return IsWindow(dialog) ? dialog : nullptr;
}

HWND CreateDialogParam(HMODULE module, UINT id, HWND parent, DLGPROC procedure, LPARAM parameter) {
    auto description = LoadDialogTemplate(module, id);
    return description ? CreateDialogIndirectParam(*description, module, parent, procedure, parameter) : nullptr;
}

bool EndDialog(HWND window, intptr_t result) {
    auto* dialog = controlAs<Dialog>(window);
    if (!dialog) return false;
    // The window isn't destroyed here, so a handler can go on after this call. The mark and the
    // result are set before the message that wakes the loop.
    dialog->ended = true;
    dialog->result = result;
    PostMessage(window, WM_NULL); // wakes the dialog's message loop
    return true;
}

// Has to run before the first dialog is created, as CreateDialogIndirectParam() asks for the class
// by this name.
void registerDialog() { registerControl<Dialog>("Dialog"); }
