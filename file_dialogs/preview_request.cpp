#include "file_dialogs/preview_request.h"

#include "browser_core/contexts.h"
#include "browser_core/library.h"
#include "browser_core/previews.h"
#include "file_dialogs/state.h"
#include "imaging/core/images.h"
#include "platform/base/exported.h"

PreviewRequest::PreviewRequest(std::function<void(HIMAGE)> deliver)
    : deliver(std::move(deliver))
    , notify(libraryState().context ? KpxNotifyCreateFromCallback(libraryState().context, onNotify, this) : nullptr) {}

PreviewRequest::~PreviewRequest() {
    cancel();
    if (notify) KpxNotifyClose(notify);
}

void PreviewRequest::ask(const std::string& path) {
    cancel();
    if (!notify) return;
    request = KpxGetFilePreviewAsync(libraryState().context, path.c_str(), notify);
    poll();
}

void PreviewRequest::cancel() {
    if (request) KpxNotifyCancelOperation(std::exchange(request, nullptr));
}

void PreviewRequest::poll() {
    if (notify) KpxCheckForEvents(0);
}

int32_t PreviewRequest::onNotify(void* user, KpxContext, int32_t code, uintptr_t first, uintptr_t second) {
    if (code != KpxPreviewReady) return 0;
    auto& self = *static_cast<PreviewRequest*>(user);
    const auto image = HIMAGE(second);
    if (KpxRequest(first) != self.request) {
        KBLDeleteImage(image);
        return 0;
    }
    self.request = nullptr;
    exported([&] { self.deliver(image); });
    return 0;
}
