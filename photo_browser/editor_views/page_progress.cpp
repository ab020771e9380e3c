/*
 * Runs work that reports to a progress object, closes its window afterwards and returns the work's
 * HRESULT unchanged.
 */
#include "photo_browser/editor_views/page_progress.h"

#include "interface/drawing_progress.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/publish_progress_wnd.h"
#include "platform/base/memory_block.h"
#include "platform/base/text.h"
#include "platform/classes/wait_cursor.h"
#include "platform/windows/format_text.h"

HRESULT WithPageProgress(HWND owner, UINT caption, UINT status, const std::string& name,
                         const std::function<HRESULT(IVnxProgress*)>& work) {
    const CWaitCursor busy;
    // Passed as a way to make the window, so that quick work can end without one.
    const auto makeWindow = []() -> std::unique_ptr<CProgressWnd> { return std::make_unique<CPublishProgressWnd>(); };
    const auto progress = Holder<IVnxProgress>::take(new DrawingProgress(
        makeWindow, owner, GetAppText(caption), formatText(GetAppText(status), {displayText(name)})));
    const HRESULT result = work(progress.get());
    // Doesn't rely on the holder's release, since something else may still refer to the progress
    // object.
    progress->Show(false);
    releaseFreeMemory(); // after hundreds of photographs most of the heap is empty
    return result;
}
