/*
 * Sets up a progress window with a button to cancel and a bar, and builds its status from a text
 * resource, current number before total.
 */
#include "photo_browser/base/publish_progress_wnd.h"

#include "KPX5Res_progress_ids.h"
#include "photo_browser/base/application.h"
#include "platform/windows/format_text.h"

namespace {
constexpr int cancelId = 25039, barId = 25040;
}

CPublishProgressWnd::CPublishProgressWnd()
    : CProgressWnd({"WND_KPXPUBLISHPROGRESS", cancelId, barId, GetAppText(KPX5Res_ids::CancelWork)}) {}

void CPublishProgressWnd::SetStatus(int current, int total, UINT formatId) {
    SetStatusText(formatText(GetAppText(formatId), {current, total}));
}
