#include "photo_browser/files/read_picture.h"

#include "KPX5Res_files_ids.h"
#include "browser_core/contexts.h"
#include "browser_core/library.h"
#include "browser_core/load_progress.h"
#include "browser_core/previews.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/publish_progress_wnd.h"
#include "platform/base/path.h"
#include "platform/base/text.h"
#include "platform/base/thread.h"
#include "platform/base/time.h"
#include "platform/classes/wait_cursor.h"
#include "platform/windows/format_text.h"

namespace ids = KPX5Res_ids;

ReadPicture::ReadPicture(HWND owner, const std::string& path, UINT titleId) {
    const KpxContext core = GetApplicationState().cache;
    const KpxNotify notify = KpxNotifyCreateFromCallback(core, Take, this);
    if (const KpxRequest request = KpxGetFileImageAsync(core, path.c_str(), notify)) {
        Wait(owner, path, titleId);
        if (!isDone) isGivenUp = KpxNotifyCancelOperation(request) != 0;
    }
    KpxNotifyClose(notify);
}

ReadPicture::~ReadPicture() { KpxFreeLoadedImage(&loaded); }

int32_t ReadPicture::Take(void* reading, KpxContext, int32_t code, uintptr_t, uintptr_t second) {
    auto& self = *static_cast<ReadPicture*>(reading);
    if (code == KpxImageReady) self.loaded = *reinterpret_cast<const KpxLoadedImage*>(second);
    self.isDone = true;
    return 0;
}

void ReadPicture::Wait(HWND owner, const std::string& path, UINT titleId) {
    constexpr uint64_t moment = 400; // milliseconds: a window would only flicker
    constexpr int wholeBar = 100;
    const CWaitCursor busy;
    for (const uint64_t end = GetTickCount64() + moment; !isDone && GetTickCount64() < end; Sleep(1))
        KpxCheckForEvents(0);
    if (isDone) return;
    CPublishProgressWnd progress;
    progress.Create(owner, GetAppText(titleId), KpxGetLoadProgress(path) < 0 ? 0 : wholeBar);
    progress.SetStatusText(formatText(GetAppText(ids::ReadingPicture), {displayText(path::fileName(path))}));
    constexpr int lookAgain = 1, every = 200; // milliseconds
    SetTimer(progress, lookAgain, every);
    progress.WaitFor([&] {
        KpxCheckForEvents(0);
        progress.SetPosition(KpxGetLoadProgress(path));
        return isDone || progress.IsCancelled();
    });
}
