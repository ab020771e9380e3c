/*
 * Runs a nested message loop until its done callback is true or the program quits. Each run links
 * itself into a chain of the thread's running loops, which the two queries read. A round peeks
 * first, does idle work if nothing waits, and only then takes and dispatches one message.
 */
#include "platform/windows/modal_loop.h"

#include <utility>

#include "platform/base/message_queue.h"
#include "platform/windows/window.h"

namespace {
thread_local int modalWindows = 0;
thread_local const ModalLoop* innermost = nullptr;

struct RunningLoop {
    explicit RunningLoop(const ModalLoop& loop)
        : isModal(loop.idleSender)
        , outer(std::exchange(innermost, &loop)) {
        modalWindows += isModal;
    }
    ~RunningLoop() {
        modalWindows -= isModal;
        innermost = outer;
    }
    RunningLoop(const RunningLoop&) = delete;
    RunningLoop& operator=(const RunningLoop&) = delete;
    // Kept from the start, so that the destructor subtracts what the constructor added even if
    // idleSender changes meanwhile.
    const bool isModal;
    const ModalLoop* const outer;
};
} // namespace

bool IsAnythingModal() { return modalWindows > 0; }
const ModalLoop* RunningWork() { return innermost && innermost->isWork ? innermost : nullptr; }

bool ModalLoop::run() {
    const RunningLoop running(*this);
    for (int idle = 0; !done();) {
        MSG message;
        if (!PeekMessage(&message, nullptr, 0, 0, PM_NOREMOVE)) {
            if (idle == 0 && idleTarget) {
                SendMessage(idleTarget, WM_ENTERIDLE, idleReason, LPARAM(idleSender));
                if (done()) break;
            }
            // Once the hook returns false, GetMessage below waits.
            if (RunIdleHook(idle++)) continue;
        }
        if (done()) break;
        if (!GetMessage(&message)) {
            // GetMessage has taken the quit message, so it is posted again with its exit code.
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
