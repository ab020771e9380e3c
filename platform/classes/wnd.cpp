#include "platform/classes/wnd.h"

#include <unordered_map>
#include <utility>

#include "platform/classes/failures.h"
#include "platform/classes/wait_cursor.h"
#include "platform/classes/win_app.h"
#include "platform/windows/dialogs/dialog.h"

namespace {

struct Entry {
    CWnd* object = nullptr; // null if the object was detached, but another procedure was installed above ours
    WNDPROC before = nullptr;
};
std::unordered_map<HWND, Entry>& entries() {
    static std::unordered_map<HWND, Entry> all;
    return all;
}

LRESULT callBefore(const MSG& message) {
    auto found = entries().find(message.hwnd);
    WNDPROC before = found == entries().end() ? DefWindowProc : found->second.before;
    return CallWindowProc(before, message.hwnd, message.message, message.wParam, message.lParam);
}

bool isColorMessage(UINT message) { return message >= WM_CTLCOLOREDIT && message <= WM_CTLCOLORSTATIC; }

// The control that has sent a notification.
HWND senderOf(const MSG& all) {
    switch (all.message) {
    case WM_COMMAND:
    case WM_HSCROLL:
    case WM_VSCROLL: return HWND(all.lParam);
    case WM_NOTIFY: return reinterpret_cast<NMHDR*>(all.lParam)->hwndFrom;
    case WM_DRAWITEM: return reinterpret_cast<DRAWITEMSTRUCT*>(all.lParam)->hwndItem;
    case WM_DELETEITEM: return reinterpret_cast<DELETEITEMSTRUCT*>(all.lParam)->hwndItem;
    case WM_COMPAREITEM: return reinterpret_cast<COMPAREITEMSTRUCT*>(all.lParam)->hwndItem;
    case WM_MEASUREITEM: {
        auto& item = *reinterpret_cast<MEASUREITEMSTRUCT*>(all.lParam);
        return item.CtlType == ODT_MENU ? nullptr : GetDlgItem(all.hwnd, int(item.CtlID));
    }
    }
    return isColorMessage(all.message) ? HWND(all.lParam) : nullptr;
}

constexpr std::string_view paneClass = "Pane";
void registerPane() {
    static bool done =
        RegisterClass({CS_DBLCLKS, CWnd::Procedure, LoadCursor(StockCursor::Arrow), nullptr, std::string(paneClass)});
    (void)done;
}

} // namespace

// Keeps track of a running handler of the object.
struct CWnd::Reception {
    explicit Reception(CWnd& object)
        : object(&object)
        , outer(object.reception) {
        object.reception = this;
    }
    ~Reception() {
        if (!object) return;
        object->reception = outer;
        if (!outer && !object->window) std::unique_ptr<CWnd> last = std::move(object->self);
    }

    CWnd* object; // set to null when the object is destroyed
    Reception* outer;
};

// ---- life -------------------------------------------------------------------------------------------------------

CWnd::~CWnd() {
    for (Reception* each = reception; each; each = each->outer)
        each->object = nullptr;
    (void)self.release(); // already being destroyed
    mainWindowGone(*this);
    bool own = created;
    if (HWND old = Detach(); old && own) DestroyWindow(old);
}

// Attaches the object before the window gets its first message.
HWND CWnd::createWith(const std::function<HWND()>& create) {
    if (window) return nullptr;
    bool first = true;
    HHOOK hook = SetCallWindowHook([&](HWND handle, UINT message, WPARAM, LPARAM) {
        if (message == WM_NCCREATE && std::exchange(first, false)) created = bind(handle);
    });
    HWND made = create();
    UnhookWindowsHook(hook);
    return made;
}

bool CWnd::Create(CREATESTRUCT create) {
    if (create.lpszClass.empty()) create.lpszClass = windowClass.empty() ? paneClass : windowClass;
    registerPane();
    if (!PreCreateWindow(create)) return false;
    HWND made = createWith([&] {
        return CreateWindowEx(create.dwExStyle, create.lpszClass, create.lpszName, create.style, create.x, create.y,
                              create.cx, create.cy, create.hwndParent, create.id, create.lpCreateParams);
    });
    if (!made || FromHandle(made) != this) return false;
    OnAttach();
    return true;
}

bool CWnd::Create(HWND parent, int id, const RECT& place, DWORD style, std::string_view text) {
    return Create({.hwndParent = parent,
                   .x = int(place.left),
                   .y = int(place.top),
                   .cx = int(place.width()),
                   .cy = int(place.height()),
                   .style = style,
                   .lpszName = text,
                   .id = uintptr_t(id)});
}

bool CWnd::Attach(HWND existing) {
    if (!bind(existing)) return false;
    OnAttach();
    return true;
}

bool CWnd::bind(HWND handle) {
    if (window || !IsWindow(handle) || FromHandle(handle)) return false;
    Entry& entry = entries()[handle];
    if (!entry.before) {
        auto before = reinterpret_cast<WNDPROC>(GetWindowLong(handle, GWL_WNDPROC));
        entry.before = before == Procedure ? DefWindowProc : before;
        SetWindowLong(handle, GWL_WNDPROC, intptr_t(Procedure));
    }
    entry.object = this;
    window = handle;
    return true;
}

HWND CWnd::Detach() {
    HWND old = std::exchange(window, nullptr);
    created = false;
    auto found = entries().find(old);
    if (found == entries().end()) return old;
    found->second.object = nullptr;
    // If another procedure was installed above ours, ours stays and only passes messages on.
    if (GetWindowLong(old, GWL_WNDPROC) == intptr_t(Procedure)) {
        SetWindowLong(old, GWL_WNDPROC, intptr_t(found->second.before));
        entries().erase(found);
    }
    return old;
}

CWnd* CWnd::FromHandle(HWND window) {
    auto found = entries().find(window);
    return found == entries().end() ? nullptr : found->second.object;
}

void CWnd::LiveWithWindow(std::unique_ptr<CWnd> object) {
    if (!object || !object->window) return;
    CWnd& kept = *object;
    kept.self = std::move(object);
}

void CWnd::end() {
    entries().erase(window);
    window = nullptr;
    created = false;
    mainWindowGone(*this);
}

// ---- messages ---------------------------------------------------------------------------------------------------

LRESULT CWnd::Procedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    MSG all{window, message, wParam, lParam};
    if (CWnd* object = FromHandle(window)) return object->receive(all);
    LRESULT result = callBefore(all);
    if (message == WM_NCDESTROY) entries().erase(window);
    return result;
}

LRESULT CWnd::receive(const MSG& all) {
    if (all.message == WM_SETCURSOR && showWaitCursor()) return true;
    Reception current(*this);
    int waits = waitCursors();
    LRESULT result = 0;
    try {
        result = WindowProc(all.message, all.wParam, all.lParam);
    } catch (...) {
        setWaitCursors(waits);
        result = answerFailure(all);
        tellFailure();
    }
    if (all.message == WM_NCDESTROY && current.object) end();
    return result;
}

LRESULT CWnd::WindowProc(UINT message, WPARAM wParam, LPARAM lParam) {
    MSG all{window, message, wParam, lParam};
    Answer answer = dispatch(all);
    return answer ? *answer : callBefore(all); // the handler may have destroyed the object
}

Answer CWnd::dispatch(const MSG& all) {
    if (HWND sender = senderOf(all); sender && sender != all.hwnd) {
        CWnd* control = FromHandle(sender);
        // Toolbars pass on the notifications of controls inside of them; these controls had the opportunity to handle
        // them already.
        bool isChild = GetWindowLong(sender, GWL_STYLE) & WS_CHILD;
        CWnd* parent = isChild ? FromHandle(GetParent(sender)) : nullptr;
        if (control && (!parent || parent == this)) {
            if (Answer answer = control->reflect(all)) return answer;
            if (FromHandle(all.hwnd) != this) return 0;
        }
    }
    if (all.message == WM_COMMAND) return OnCommand(LOWORD(all.wParam), HIWORD(all.wParam), HWND(all.lParam));
    if (all.message == WM_NOTIFY) return OnNotify(*reinterpret_cast<NMHDR*>(all.lParam));
    Answer answer = deliver(MessageEntry::Message, all.message, 0, all);
    return answer || !isColorMessage(all.message) ? answer : deliver(MessageEntry::Message, WM_CTLCOLOR, 0, all);
}

Answer CWnd::reflect(const MSG& all) {
    Reception current(*this);
    if (all.message == WM_COMMAND) return deliver(MessageEntry::ReflectedNotice, HIWORD(all.wParam), 0, all);
    if (all.message == WM_NOTIFY)
        return deliver(MessageEntry::ReflectedNotify, UINT(reinterpret_cast<NMHDR*>(all.lParam)->code), 0, all);
    Answer answer = deliver(MessageEntry::Reflected, all.message, 0, all);
    return answer || !isColorMessage(all.message) ? answer : deliver(MessageEntry::Reflected, WM_CTLCOLOR, 0, all);
}

Answer CWnd::OnCommand(UINT id, int code, HWND control) {
    if (code == 0 || !control)
        return RouteCommand({id, CommandRequest::Run, control, nullptr, window}) ? Answer(0) : Answer();
    MSG all{window, WM_COMMAND, MAKEWPARAM(int(id), code), LPARAM(control)};
    return deliver(MessageEntry::Notice, UINT(code), id, all);
}

bool CWnd::HandleCommand(const CommandRequest& request) {
    Reception current(*this); // the command may have been routed by the frame instead of arriving as a message
    return CCmdTarget::HandleCommand(request);
}

Answer CWnd::OnNotify(NMHDR& notice) {
    MSG all{window, WM_NOTIFY, notice.idFrom, LPARAM(&notice)};
    return deliver(MessageEntry::Notify, UINT(notice.code), UINT(notice.idFrom), all);
}

LRESULT CWnd::Default() {
    if (!delivery) return 0;
    Answer answer = delivery->next();
    return answer ? *answer : DefaultProcedure();
}

LRESULT CWnd::DefaultProcedure() {
    // Commands that were routed and reflected notifications aren't messages of this window, so there is no default
    // handling.
    return delivery && delivery->message.hwnd == window ? callBefore(delivery->message) : 0;
}

void SendMessageToDescendants(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    std::vector<HWND> all;
    EnumChildWindows(window, [&](HWND child) {
        if (CWnd::FromHandle(child)) all.push_back(child);
        return true;
    });
    for (HWND child : all)
        if (CWnd::FromHandle(child)) SendMessage(child, message, wParam, lParam);
}
