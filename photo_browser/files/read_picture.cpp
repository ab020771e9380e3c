/*
 * Turns an asynchronous load into a blocking constructor. The constructor starts the request and
 * waits while isThere checks for events; Take stores the result and sets isDone, which ends the
 * wait.
 */
#include "photo_browser/files/read_picture.h"

#include "KPX5Res_files_ids.h"
#include "browser_core/contexts.h"
#include "browser_core/library.h"
#include "browser_core/load_progress.h"
#include "browser_core/previews.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/long_wait.h"
#include "platform/base/path.h"
#include "platform/base/text.h"
#include "platform/windows/format_text.h"

namespace ids = KPX5Res_ids;

std::string ReadingText(const std::string& path) {
    return formatText(GetAppText(ids::ReadingPicture), {displayText(path::fileName(path))});
}

ReadPicture::ReadPicture(HWND owner, const std::string& path, UINT titleId) {
    const KpxContext core = GetApplicationState().cache;
    // The callback gets a plain pointer to this object, so the notification is closed before the
    // constructor returns.
    const KpxNotify notify = KpxNotifyCreateFromCallback(core, Take, this);
    const auto isThere = [this] {
        KpxCheckForEvents(0);
        return isDone;
    };
    // Without a request there is no wait, and isGivenUp stays false, so callers can tell this
    // failure from a cancellation.
    if (const KpxRequest request = KpxGetFileImageAsync(core, path.c_str(), notify)) {
        isGivenUp = !WaitPatiently(
            owner, {GetAppText(titleId), ReadingText(path), isThere, [&path] { return KpxGetLoadProgress(path); }});
        if (isGivenUp) KpxNotifyCancelOperation(request);
    }
    KpxNotifyClose(notify);
}

ReadPicture::~ReadPicture() { KpxFreeLoadedImage(&loaded); }

int32_t ReadPicture::Take(void* reading, KpxContext, int32_t code, uintptr_t, uintptr_t second) {
    auto& self = *static_cast<ReadPicture*>(reading);
    // Any other code leaves the picture empty but still ends the wait.
    if (code == KpxImageReady) self.loaded = *reinterpret_cast<const KpxLoadedImage*>(second);
    self.isDone = true;
    return 0;
}
