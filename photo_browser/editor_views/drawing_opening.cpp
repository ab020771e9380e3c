/*
 * Loads a drawing on a worker thread while the caller waits, first silently and then with a
 * progress window that can be cancelled. Both sides share the answer, whose semaphore tells when
 * the document may be read. The result also says whether the user gave up.
 */
#include "photo_browser/editor_views/drawing_opening.h"

#include <chrono>
#include <memory>
#include <semaphore>

#include "KPX5Res_page_output_ids.h"
#include "browser_core/previews.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/publish_progress_wnd.h"
#include "platform/base/path.h"
#include "platform/base/text.h"
#include "platform/base/work_queue.h"
#include "platform/windows/format_text.h"

namespace ids = KPX5Res_ids;

namespace {
Holder<IUnknown> load(const std::string& path) {
    KpxLoadedImage loaded;
    if (!KpxGetFileImage(GetApplicationState().cache, path.c_str(), &loaded)) return {};
    // Takes its own reference before the loaded image is freed.
    auto document = Holder<IUnknown>::query(loaded.object);
    KpxFreeLoadedImage(&loaded);
    return document;
}
} // namespace

OpenedDrawing OpenDrawing(HWND owner, const std::string& path) {
    static WorkQueue& queue = WorkQueue::lasting("drawings", 1);
    struct Answer {
        Holder<IUnknown> document;
        std::binary_semaphore isThere{0};
    };
    const auto answer = std::make_shared<Answer>(); // may come when nobody waits any more
    queue.add(jobOf(
        [answer, path](std::stop_token) {
            answer->document = load(path);
            answer->isThere.release();
        },
        [](const auto&) {})); // wakes the loop

    constexpr std::chrono::milliseconds moment(400); // a window would only flicker
    bool isDone = answer->isThere.try_acquire_for(moment);
    if (!isDone) {
        CPublishProgressWnd progress;
        progress.Create(owner, GetAppText(ids::OpeningTitle), 0);
        progress.SetStatusText(formatText(GetAppText(ids::OpeningDrawing), {displayText(path::fileName(path))}));
        // The answer is tried first, so a finished drawing wins over a late cancel.
        progress.WaitFor([&] { return (isDone = answer->isThere.try_acquire()) || progress.IsCancelled(); });
    }
    // After a cancel the worker may still write the document, so it isn't touched here.
    return {isDone ? std::move(answer->document) : Holder<IUnknown>(), !isDone};
}
