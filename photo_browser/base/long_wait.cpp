#include "photo_browser/base/long_wait.h"

#include "photo_browser/base/publish_progress_wnd.h"
#include "platform/base/thread.h"
#include "platform/base/time.h"
#include "platform/classes/wait_cursor.h"

bool WaitPatiently(HWND owner, const LongWait& wait) {
    constexpr uint64_t moment = 400; // milliseconds; for shorter waits the window would only flicker
    constexpr int wholeBar = 100, lookAgain = 1, every = 200;
    const CWaitCursor busy;
    for (const uint64_t end = GetTickCount64() + moment; GetTickCount64() < end; Sleep(1))
        if (wait.isDone()) return true;
    const bool hasBar = wait.percent && wait.percent() >= 0;
    CPublishProgressWnd window;
    window.Create(owner, wait.caption, hasBar ? wholeBar : 0);
    window.SetStatusText(wait.status);
    SetTimer(window, lookAgain, every);
    bool isDone = false;
    window.WaitFor([&] {
        if (hasBar) window.SetPosition(wait.percent());
        return (isDone = wait.isDone()) || window.IsCancelled();
    });
    return isDone;
}
