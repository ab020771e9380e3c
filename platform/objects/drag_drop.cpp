#include "platform/objects/drag_drop.h"

#include <map>
#include <optional>

#include "platform/base/message_queue.h"
#include "platform/objects/exchange_formats.h"
#include "platform/objects/host_exchange.h"
#include "platform/windows/host.h"
#include "platform/windows/input_queue.h"
#include "platform/windows/window.h"

namespace {

constexpr DWORD allActions = DROPEFFECT_COPY | DROPEFFECT_MOVE | DROPEFFECT_LINK;

class DragAndDrop {
public:
    static DragAndDrop& instance() {
        static auto* all = new DragAndDrop; // never destroyed: drop targets may exist longer
        return *all;
    }

    HRESULT add(HWND window, IDropTarget* target) {
        if (!IsWindow(window)) return DRAGDROP_E_INVALIDHWND;
        if (!target) return E_INVALIDARG;
        std::erase_if(targets, [](const auto& each) { return !IsWindow(each.first); });
        return targets.emplace(window, target).second ? S_OK : DRAGDROP_E_ALREADYREGISTERED;
    }

    HRESULT remove(HWND window) {
        if (over == window) leave();
        return targets.erase(window) ? S_OK : DRAGDROP_E_NOTREGISTERED;
    }

    HRESULT run(IDataObject* data, IDropSource* source, DWORD allowed, DWORD* effect) {
        *effect = DROPEFFECT_NONE;
        if (running) return E_UNEXPECTED;
        HWND from = GetCapture() ? GetCapture() : GetActiveWindow();
        ReleaseCapture();
        Running drag{source, allowed};
        running = &drag;
        // Other programs must not move the files behind our links. Moving the links themselves is up to our own
        // windows.
        const DWORD outside = allowed & allActions & (holdsSuiteLinks(*data) ? DWORD(DROPEFFECT_COPY) : allActions);
        // After a quick drag while the program was busy, the release still waits in the queue. The data would hang on
        // the pointer and be dropped by the next click.
        constexpr DWORD buttons = MK_LBUTTON | MK_RBUTTON | MK_MBUTTON;
        const unsigned action = !(keysNow() & buttons)
                                    ? unsigned(DropNone)
                                    : host().dragOut(surfaceOf(from), offerToHost(data, OfferedBy::drag), outside, {},
                                                     [this] { return goOn(); });
        running = nullptr;
        leave();
        releaseButtons();
        if (drag.quitCode) PostQuitMessage(*drag.quitCode);
        // Our own targets report exactly what they did, which may be nothing.
        *effect = drag.droppedHere ? drag.done : action;
        return drag.droppedHere || action ? DRAGDROP_S_DROP : DRAGDROP_S_CANCEL;
    }

private:
    // A drag that began in this program.
    struct Running {
        IDropSource* source;
        DWORD allowed;
        DWORD done = DROPEFFECT_NONE;
        bool isDropping = false, droppedHere = false;
        int idleCount = 0, sinceOver = 0;
        std::optional<int> quitCode;
    };

    DragAndDrop() {
        hostListeners().drag = [this](HWND topLevel, const HostDrag& event) { return handle(topLevel, event); };
    }

    // Some desktops don't report the release that ends a drag. The input queue ignores a later release of a button that
    // isn't pressed, so that it doesn't count as a click.
    static void releaseButtons() {
        for (int button : {VK_LBUTTON, VK_RBUTTON, VK_MBUTTON})
            InputQueue::instance().setKeyState(button, false);
    }

    // Called every few milliseconds while the desktop handles the drag.
    bool goOn() {
        Running& drag = *running;
        if (drag.isDropping) return true; // the drop may open menus and message boxes with their own message loops
        MSG message;
        while (!drag.quitCode && PeekMessage(&message, nullptr, 0, 0, PM_REMOVE)) {
            if (message.message == WM_QUIT) {
                drag.quitCode = int(message.wParam);
                break;
            }
            TranslateMessage(message);
            DispatchMessage(message);
        }
        RunIdleHook(drag.idleCount++);
        repeatOver();

        const bool escape = host().keyDown(VK_ESCAPE);
        if (drag.quitCode || drag.source->QueryContinueDrag(escape, keysNow()) == DRAGDROP_S_CANCEL) return false;
        drag.source->GiveFeedback(lastEffect);
        return true;
    }

    // Repeats DragOver(), since targets scroll while the pointer rests near their edge.
    void repeatOver() {
        constexpr int every = 10;
        if (++running->sinceOver < every || !(lastEffect & DROPEFFECT_SCROLL)) return;
        running->sinceOver = 0;
        if (Holder<IDropTarget> target = targetOf(over)) {
            DWORD effect = running->allowed;
            target->DragOver(keysNow(), host().pointer(), &effect);
        }
    }

    static DWORD keysNow() {
        static constexpr struct {
            int key;
            DWORD flag;
        } all[] = {{VK_LBUTTON, MK_LBUTTON}, {VK_RBUTTON, MK_RBUTTON}, {VK_MBUTTON, MK_MBUTTON},
                   {VK_SHIFT, MK_SHIFT},     {VK_CONTROL, MK_CONTROL}, {VK_MENU, MK_ALT}};
        DWORD keys = 0;
        for (auto each : all)
            if (host().keyDown(each.key)) keys |= each.flag;
        return keys;
    }

    Holder<IDropTarget> targetOf(HWND window) const {
        auto found = targets.find(window);
        return found == targets.end() ? Holder<IDropTarget>() : found->second;
    }

    // The window under the pointer or its nearest parent with a drop target; none if a modal dialog disables it.
    HWND windowAt(HWND topLevel, POINT screen) const {
        if (!IsWindowEnabled(topLevel)) return nullptr;
        HWND window = WindowFromPoint(screen);
        if (!window || GetTopLevel(window) != topLevel) window = topLevel;
        while (window && !targets.contains(window))
            window = window == topLevel ? nullptr : GetParent(window);
        return window;
    }

    void leave() {
        lastEffect = DROPEFFECT_NONE;
        Holder<IDropTarget> target = targetOf(std::exchange(over, nullptr));
        if (target) target->DragLeave();
        data.reset();
    }

    unsigned handle(HWND topLevel, const HostDrag& event) {
        if (event.step == HostDrag::Leave) {
            leave();
            return DropNone;
        }
        const HWND window = windowAt(topLevel, event.screen);
        const bool entered = window != over;
        if (entered) leave();
        Holder<IDropTarget> target = targetOf(window);
        if (!target) return DropNone;

        // Other programs don't allow scrolling, but their drags need it, too.
        const DWORD allowed = running ? running->allowed : event.allowed | DROPEFFECT_SCROLL;
        DWORD effect = allowed;
        if (entered) {
            over = window;
            data = receiveFromHost(event.data);
            if (FAILED(target->DragEnter(data.get(), event.keys, event.screen, &effect))) effect = DROPEFFECT_NONE;
        } else if (event.step != HostDrag::Drop) {
            if (FAILED(target->DragOver(event.keys, event.screen, &effect))) effect = DROPEFFECT_NONE;
        }
        if (entered || event.step != HostDrag::Drop) lastEffect = effect;
        if (event.step != HostDrag::Drop) return answer(effect & allowed, event.allowed);

        if (!(lastEffect & allActions)) {
            leave();
            return DropNone;
        }
        // Cleared first, since Drop() may take long and open windows.
        over = nullptr;
        lastEffect = DROPEFFECT_NONE;
        effect = allowed;
        Holder<IDataObject> dropped = std::exchange(data, {});
        if (running) running->isDropping = true;
        releaseButtons(); // the release may arrive while Drop() still handles messages
        if (FAILED(target->Drop(dropped.get(), event.keys, event.screen, &effect))) effect = DROPEFFECT_NONE;
        if (running) {
            running->droppedHere = true;
            running->done = effect & allActions;
        }
        return answer(effect & allowed, event.allowed);
    }

    // Our own windows may return effects that the desktop doesn't know.
    static unsigned answer(DWORD effect, unsigned known) {
        const DWORD actions = effect & allActions;
        return actions && !(actions & known) ? known : actions;
    }

    std::map<HWND, Holder<IDropTarget>> targets;
    HWND over = nullptr; // the window whose target got DragEnter()
    Holder<IDataObject> data;
    DWORD lastEffect = DROPEFFECT_NONE;
    Running* running = nullptr;
};

} // namespace

HRESULT RegisterDragDrop(HWND window, IDropTarget* target) { return DragAndDrop::instance().add(window, target); }
HRESULT RevokeDragDrop(HWND window) { return DragAndDrop::instance().remove(window); }

HRESULT DoDragDrop(IDataObject* data, IDropSource* source, DWORD allowed, DWORD* effect) {
    if (!data || !source || !effect) return E_INVALIDARG;
    return DragAndDrop::instance().run(data, source, allowed, effect);
}
