// Sends, posts and takes messages, and calls the hooks.
#include <map>
#include <mutex>

#include "platform/base/debug.h"
#include "platform/base/guarded_list.h"
#include "platform/base/text.h"
#include "platform/windows/desktop_link.h"
#include "platform/windows/focus.h"
#include "platform/windows/window_tree.h"

namespace {

struct Hooks {
    CFlagList<std::pair<MessageHook, uintptr_t>> taken;
    CFlagList<std::pair<CallHook, uintptr_t>> sent;
    uintptr_t lastId = 0;
    IdleHook idle;
};
Hooks& hooks() {
    static Hooks all;
    return all;
}

thread_local uint32_t lastTime = 0;
thread_local POINT lastPlace;

bool isPointerMessage(UINT message) {
    return (message >= WM_MOUSEFIRST && message <= WM_MOUSELAST) ||
           (message >= WM_NCMOUSEMOVE && message <= WM_NCMBUTTONDBLCLK);
}

// Other messages get the last known position of the pointer.
void noticeTaken(MSG& message, bool removed) {
    if (!isPointerMessage(message.message)) message.pt = lastPlace;
    if (removed) {
        lastTime = message.time;
        lastPlace = message.pt;
    }
    if (!hooks().taken.empty() && isMainThread())
        hooks().taken.forEach([&](auto& hook) { hook.first(message, removed); });
}

LRESULT callProcedure(WNDPROC procedure, HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    try {
        return procedure(window, message, wParam, lParam);
    } catch (const std::exception& problem) {
        OutputDebugString(std::string("A window procedure failed: ") + problem.what());
    } catch (...) {
        OutputDebugString("A window procedure failed");
    }
    return 0;
}

} // namespace

LRESULT SendMessage(HWND handle, UINT message, WPARAM wParam, LPARAM lParam) {
    // Keeps the window's data alive while its handler runs, which may destroy the window.
    WindowPointer window = findWindow(handle);
    if (!window) return 0;
    if (MessageQueue& queue = windowQueue(); queue.thread() != GetCurrentThreadId()) {
        LRESULT result = 0;
        queue.sendCall([&] { result = SendMessage(handle, message, wParam, lParam); });
        return result;
    }
    if (!hooks().sent.empty()) hooks().sent.forEach([&](auto& hook) { hook.first(handle, message, wParam, lParam); });
    return callProcedure(window->procedure, handle, message, wParam, lParam);
}

LRESULT CallWindowProc(WNDPROC procedure, HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    return procedure ? callProcedure(procedure, window, message, wParam, lParam) : 0;
}

bool PostMessage(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    if (!window) return MessageQueue::current().post(nullptr, message, wParam, lParam);
    return IsWindow(window) && windowQueue().post(window, message, wParam, lParam);
}

void PostQuitMessage(int code) { MessageQueue::current().postQuit(code); }

bool GetMessage(MSG* message, HWND window, UINT first, UINT last) {
    bool goesOn = MessageQueue::current().get(*message, {window, first, last});
    noticeTaken(*message, true);
    return goesOn;
}

bool PeekMessage(MSG* message, HWND window, UINT first, UINT last, UINT remove) {
    bool found = MessageQueue::current().peek(*message, {window, first, last}, remove & PM_REMOVE);
    if (found) noticeTaken(*message, remove & PM_REMOVE);
    return found;
}

namespace {
constexpr struct {
    UINT press, twice, release;
    int key;
} buttons[] = {
    {WM_LBUTTONDOWN, WM_LBUTTONDBLCLK, WM_LBUTTONUP, VK_LBUTTON},
    {WM_RBUTTONDOWN, WM_RBUTTONDBLCLK, WM_RBUTTONUP, VK_RBUTTON},
    {WM_MBUTTONDOWN, WM_MBUTTONDBLCLK, WM_MBUTTONUP, VK_MBUTTON},
};

// The release may have been handled before its press, for example by a message box that the press has opened. A window
// that has captured the pointer for the press would wait for it, and take the next movement for a drag. A capture by
// another window doesn't count, since name fields and open lists hold the pointer without a button.
void releaseLatePress(const MSG& press) {
    if (GetCapture() != press.hwnd) return;
    for (const auto& each : buttons)
        if ((press.message == each.press || press.message == each.twice) && GetKeyState(each.key) >= 0)
            SendMessage(press.hwnd, each.release, press.wParam, press.lParam);
}
} // namespace

LRESULT DispatchMessage(const MSG& message) {
    WindowPointer window = findWindow(message.hwnd);
    if (!window) return 0;
    const LRESULT result =
        callProcedure(window->procedure, message.hwnd, message.message, message.wParam, message.lParam);
    releaseLatePress(message);
    return result;
}

uint32_t GetMessageTime() { return lastTime; }

UINT RegisterWindowMessage(std::string_view name) {
    static std::mutex lock;
    static std::map<std::string, UINT> numbers;
    std::lock_guard guard(lock);
    return numbers.emplace(lowerText(name), 0xC000 + UINT(numbers.size())).first->second;
}

void SetIdleHook(IdleHook hook) { hooks().idle = std::move(hook); }
bool RunIdleHook(int count) {
    IdleHook hook = hooks().idle; // copied, since the hook may set another one
    return hook && hook(count);
}

HHOOK SetGetMessageHook(MessageHook hook) {
    hooks().taken.InsertAt(nullptr, true, {std::move(hook), ++hooks().lastId}); // the latest hook is called first
    return reinterpret_cast<HHOOK>(hooks().lastId);
}
HHOOK SetCallWindowHook(CallHook hook) {
    hooks().sent.InsertAt(nullptr, true, {std::move(hook), ++hooks().lastId});
    return reinterpret_cast<HHOOK>(hooks().lastId);
}

namespace {
template <typename List>
bool removeHook(List& list, uintptr_t id) {
    for (auto* node = list.GetFirst(); node; node = list.GetNext(node))
        if (node->item.second == id) {
            list.remove(node);
            return true;
        }
    return false;
}
} // namespace

bool UnhookWindowsHook(HHOOK hook) {
    auto id = reinterpret_cast<uintptr_t>(hook);
    return removeHook(hooks().taken, id) || removeHook(hooks().sent, id);
}
