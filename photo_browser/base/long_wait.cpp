/*
 * Keeps the user informed while work runs elsewhere. WaitPatiently polls a condition, at first
 * without a window; WorkPatiently puts the work into a queue and supplies that condition itself.
 */
#include "photo_browser/base/long_wait.h"

#include "photo_browser/base/publish_progress_wnd.h"
#include "platform/base/debug.h"
#include "platform/base/latest_request.h"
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
    // The timer's messages wake the waiting loop, so the condition is checked again even without
    // input.
    SetTimer(window, lookAgain, every);
    bool isDone = false;
    window.WaitFor([&] {
        if (hasBar) window.SetPosition(wait.percent());
        // Asks for completion first, so work that is done counts as done even if the user has just
        // cancelled.
        return (isDone = wait.isDone()) || window.IsCancelled();
    });
    return isDone;
}

bool WorkPatiently(HWND owner, LongWait wait, std::function<void(const std::stop_token&)> work) {
    if (!owner) {
        work({});
        return true;
    }
    constexpr size_t mostThreads = 100; // each cancelled work may keep one as long as its disk doesn't answer
    static WorkQueue& queue = WorkQueue::lasting("patient work", mostThreads);
    // Declared before the request, whose callback writes to it, so it is destroyed later.
    bool isWhole = false;
    LatestRequest request(queue);
    request.ask([work = std::move(work)](const std::stop_token& stop) { work(stop); },
                [&isWhole](const Result<void>& done) {
                    isWhole = bool(done);
                    if (!done) OutputDebugString(done.error().text);
                });
    wait.isDone = [&request] {
        // The result arrives through this call, made on the waiting thread.
        queue.deliver(0);
        return !request.isWaiting();
    };
    // isWhole is read after the wait, when the callback has set it; it stays false after an
    // exception.
    return WaitPatiently(owner, wait) && isWhole;
}
