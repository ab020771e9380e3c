#include "platform/windows/modal_loop.h"

#include "platform/base/message_queue.h"
#include "platform/windows/window.h"

namespace {
thread_local int modalWindows = 0;

struct ModalCount {
    explicit ModalCount(bool isModal)
        : isModal(isModal) {
        modalWindows += isModal;
    }
    ~ModalCount() { modalWindows -= isModal; }
    ModalCount(const ModalCount&) = delete;
    ModalCount& operator=(const ModalCount&) = delete;
    const bool isModal;
};
} // namespace

bool IsAnythingModal() { return modalWindows > 0; }

bool ModalLoop::run() {
    const ModalCount counted(idleSender);
    for (int idle = 0; !done();) {
        MSG message;
        if (!PeekMessage(&message, nullptr, 0, 0, PM_NOREMOVE)) {
            if (idle == 0 && idleTarget) {
                SendMessage(idleTarget, WM_ENTERIDLE, idleReason, LPARAM(idleSender));
                if (done()) break;
            }
            if (RunIdleHook(idle++)) continue;
        }
        if (done()) break;
        if (!GetMessage(&message)) {
            PostQuitMessage(int(message.wParam));
            return false;
        }
        if (!message.message) { // an empty message: calls of other threads were run, and their results need idle work
            idle = 0;
            continue;
        }
        // Mouse moves and timers don't change anything that idle work depends on.
        if (message.message != WM_TIMER && message.message != WM_MOUSEMOVE && message.message != WM_NCMOUSEMOVE)
            idle = 0;
        if (translate && translate(message)) continue;
        TranslateMessage(message);
        DispatchMessage(message);
    }
    return true;
}
