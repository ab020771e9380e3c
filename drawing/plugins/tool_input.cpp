#include "drawing/plugins/tool_input.h"

#include <utility>

#include "common/drawing/views.h"
#include "drawing/services/host.h"
#include "platform/base/thread.h"
#include "platform/windows/host.h"
#include "platform/windows/window.h"

namespace {
struct Input {
    uint32_t held = 0;
    Holder<IVnxToolHost> host;
    HHOOK taken = nullptr, sent = nullptr;
    bool isLooking = false; // set while IsMouseInputPending() looks at messages, which must not be handled yet
};
Input& input() {
    static auto* state = new Input;
    return *state;
}

constexpr uint32_t anyShift = shiftKey | otherShiftKey, anyControl = controlKey | rightControlKey,
                   anyAlt = altKey | rightAltKey;
struct ModifierOfKey {
    int key;
    uint32_t bits;
};
constexpr ModifierOfKey modifiers[] = {
    {VK_SHIFT, anyShift}, {VK_CONTROL, anyControl}, {VK_MENU, anyAlt}, {VK_SPACE, spaceKey}};

HRESULT send(IVnxToolHost* host, uint32_t code, uint32_t value) {
    ValueEvent record{.value = value};
    return KmfToolSendEvent(host, nullptr, code, &record);
}

void press(uint32_t bit) {
    if (input().held & bit || !input().host) return;
    input().held |= bit;
    send(Holder(input().host).get(), ToolEvent::modifierDown, bit);
}
void release(uint32_t bits) {
    for (const uint32_t bit : {controlKey, rightControlKey, shiftKey, otherShiftKey, altKey, rightAltKey, spaceKey}) {
        if (!(bits & bit) || !(input().held & bit)) continue;
        input().held &= ~bit;
        send(Holder(input().host).get(), ToolEvent::modifierUp, bit);
    }
}

uint32_t modifierOf(const MSG& message) {
    const bool isRight = message.lParam & 1 << 24;
    switch (message.wParam) {
    case VK_SHIFT: return shiftKey;
    case VK_CONTROL: return isRight ? rightControlKey : controlKey;
    case VK_MENU: return isRight ? rightAltKey : altKey;
    case VK_SPACE: return spaceKey;
    default: return 0;
    }
}

// Updates the state of modifier keys that were pressed or released while another program had the focus.
void synchronise(WPARAM flags) {
    auto follow = [&](UINT flag, uint32_t any, uint32_t one) {
        if (!(flags & flag))
            release(any);
        else if (!(input().held & any))
            press(one);
    };
    follow(MK_CONTROL, anyControl, controlKey);
    follow(MK_SHIFT, anyShift, shiftKey);
    for (const auto& [key, bits] : modifiers)
        if (GetAsyncKeyState(key) >= 0) release(bits);
}

// ---- keys -----------------------------------------------------------------------------------------------------------

bool isDown(UINT message) { return message == WM_KEYDOWN || message == WM_SYSKEYDOWN; }
bool isKeyMessage(UINT message) { return isDown(message) || message == WM_KEYUP || message == WM_SYSKEYUP; }

void followModifiers(const MSG& message) {
    const uint32_t bit = modifierOf(message);
    if (!isDown(message.message))
        release(bit);
    else if (message.message == WM_SYSKEYDOWN && message.wParam != VK_MENU)
        // Alt with another key is a menu shortcut, not a modifier for tools.
        release(input().held & rightAltKey ? rightAltKey : altKey);
    else if (bit)
        press(bit);
}

uint32_t toolKey(WPARAM key) { // 0: none
    constexpr std::pair<int, ToolKey> keys[] = {{VK_ESCAPE, escapeKey}, {VK_RETURN, returnKey}, {VK_BACK, backspaceKey},
                                                {VK_TAB, tabKey},       {VK_PRIOR, pageUpKey},  {VK_NEXT, pageDownKey},
                                                {VK_HOME, homeKey},     {VK_END, endKey},       {VK_INSERT, insertKey},
                                                {VK_DELETE, deleteKey}, {VK_LEFT, leftKey},     {VK_RIGHT, rightKey},
                                                {VK_UP, upKey},         {VK_DOWN, downKey},     {VK_APPS, menuKey}};
    if (key >= VK_F1 && key <= VK_F12) return uint32_t(firstFunctionKey + (key - VK_F1));
    for (const auto& [virtualKey, code] : keys)
        if (WPARAM(virtualKey) == key) return code;
    return 0;
}

HRESULT processKey(IVnxToolHost* host, const MSG& message) {
    const uint32_t key = isDown(message.message) ? toolKey(message.wParam) : 0;
    return key ? send(host, ToolEvent::key, key) : S_FALSE;
}

HRESULT processCharacter(IVnxToolHost* host, const MSG& message) {
    constexpr WPARAM firstPrintable = 32;
    const bool isCommand = GetKeyState(VK_MENU) < 0 && GetKeyState(VK_CONTROL) >= 0;
    if (isCommand || message.wParam < firstPrintable) return S_FALSE;
    const bool isDead = message.message == WM_DEADCHAR || message.message == WM_SYSDEADCHAR;
    return send(host, isDead ? ToolEvent::deadCharacter : ToolEvent::character, uint32_t(message.wParam));
}

// ---- mouse ----------------------------------------------------------------------------------------------------------

POINT pointIn(LPARAM lParam) { return {int16_t(LOWORD(lParam)), int16_t(HIWORD(lParam))}; }

uint32_t buttonEvent(UINT message) {
    switch (message) {
    case WM_LBUTTONDOWN: return ToolEvent::leftDown;
    case WM_LBUTTONUP: return ToolEvent::leftUp;
    case WM_LBUTTONDBLCLK: return ToolEvent::leftDoubleClick;
    case WM_RBUTTONDOWN: return ToolEvent::rightDown;
    case WM_RBUTTONUP: return ToolEvent::rightUp;
    case WM_RBUTTONDBLCLK: return ToolEvent::rightDoubleClick;
    case WM_MBUTTONDOWN: return ToolEvent::middleDown;
    case WM_MBUTTONUP: return ToolEvent::middleUp;
    case WM_MBUTTONDBLCLK: return ToolEvent::middleDoubleClick;
    default: return 0;
    }
}

HRESULT processPointer(IVnxView* view, IVnxToolHost* host, MSG message) {
    if (message.message == WM_MOUSEMOVE) { // of several waiting movements only the last one is handled
        MSG later;
        while (PeekMessage(&later, message.hwnd, WM_MOUSEMOVE, WM_MOUSEMOVE, PM_REMOVE))
            message = later;
    }
    synchronise(LOWORD(message.wParam));
    if (message.message == WM_MOUSEWHEEL) {
        WheelEvent record{.view = view, .at = pointIn(message.lParam), .delta = int16_t(HIWORD(message.wParam))};
        ScreenToClient(message.hwnd, &record.at);
        return KmfToolSendEvent(host, nullptr, ToolEvent::wheel, &record);
    }
    PointerEvent record{.view = view, .at = pointIn(message.lParam)};
    const uint32_t code = message.message == WM_MOUSEMOVE ? ToolEvent::mouseMove : buttonEvent(message.message);
    return code ? KmfToolSendEvent(host, nullptr, code, &record) : S_FALSE;
}
} // namespace

// ---- the active document --------------------------------------------------------------------------------------------

void setInputHost(IVnxToolHost* host) {
    dropInputHost(Holder(input().host).get());
    input().host = host;
    if (host) InstallToolHooks(); // not done yet if another thread has started the library
}

HRESULT dropInputHost(IVnxToolHost* host) {
    if (!host || input().host.get() != host) return S_FALSE;
    const Holder<IVnxToolHost> held(host);
    release(~0u);
    input().host.reset();
    return S_OK;
}

uint32_t heldModifiers() { return input().held; }

HRESULT InstallToolHooks() {
    if (input().taken || !hasHost() || !isMainThread()) return S_OK; // without a desktop there is no input
    input().taken = SetGetMessageHook([](const MSG& message, bool) {
        if (!input().isLooking && isKeyMessage(message.message)) followModifiers(message);
    });
    input().sent = SetCallWindowHook([](HWND, UINT message, WPARAM isActive, LPARAM) {
        if (message == WM_ACTIVATEAPP && !isActive) release(~0u);
    });
    hostListeners().inputLanguageChanged = [] {
        if (input().host)
            KmfToolSendEvent(Holder(input().host).get(), nullptr, ToolEvent::inputLanguageChanged, nullptr);
    };
    return input().taken && input().sent ? S_OK : E_FAIL;
}

void removeToolHooks() {
    if (input().taken) hostListeners().inputLanguageChanged = nullptr;
    for (HHOOK* hook : {&input().taken, &input().sent})
        if (*hook) UnhookWindowsHook(std::exchange(*hook, nullptr));
    dropInputHost(Holder(input().host).get());
}

// ---- messages of views ----------------------------------------------------------------------------------------------

HRESULT ProcessToolMessage(IVnxView* view, IVnxToolHost* host, const MSG& message) {
    auto tellView = [&](uint32_t code) {
        ViewEvent record{.view = view};
        return KmfToolSendEvent(host, nullptr, code, &record);
    };
    switch (message.message) {
    case WM_SIZE: return tellView(ToolEvent::viewResized);
    case WM_SETCURSOR: return tellView(ToolEvent::setCursor);
    case WM_ACTIVATE: return tellView(LOWORD(message.wParam) ? ToolEvent::viewActivated : ToolEvent::viewDeactivated);
    case WM_TIMER: {
        TimerEvent record{.view = view, .timer = message.wParam};
        return KmfToolSendEvent(host, nullptr, ToolEvent::timer, &record);
    }
    case WM_CHAR:
    case WM_SYSCHAR:
    case WM_DEADCHAR:
    case WM_SYSDEADCHAR: return processCharacter(host, message);
    default: break;
    }
    if (isKeyMessage(message.message)) return processKey(host, message);
    const bool isPointer = message.message >= WM_MOUSEFIRST && message.message <= WM_MOUSELAST;
    return isPointer ? processPointer(view, host, message) : S_FALSE;
}

bool IsMouseInputPending() {
    if (!hasHost()) return false;
    const bool wasLooking = std::exchange(input().isLooking, true);
    auto waits = [](MSG& message, HWND window, UINT first, UINT last) {
        return PeekMessage(&message, window, first, last, PM_NOREMOVE);
    };
    MSG message;
    const HWND capture = GetCapture();
    bool isPending = capture && KmfDetectAutoScrolling(capture, nullptr) && waits(message, capture, WM_TIMER, WM_TIMER);
    isPending = isPending || waits(message, nullptr, WM_MOUSEFIRST, WM_MBUTTONDBLCLK);
    if (!isPending && waits(message, nullptr, WM_KEYFIRST, WM_KEYLAST) && isKeyMessage(message.message)) {
        const uint32_t bit = modifierOf(message); // a modifier key, which changes what tools do
        isPending = bit && isDown(message.message) != bool(input().held & bit);
    }
    input().isLooking = wasLooking;
    return isPending;
}
