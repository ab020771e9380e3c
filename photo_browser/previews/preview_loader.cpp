/*
 * Loads previews in the background, a few at a time, and owns the finished images. Request()
 * queues a path, pump() starts loading while it is switched on, and onPreview() stores the result,
 * starts the next one and tells the window. `previews` holds every path that was started,
 * `loading` maps the running requests back to their paths.
 */
#include "photo_browser/previews/preview_loader.h"

#include "browser_core/contexts.h"
#include "browser_core/previews.h"
#include "imaging/core/images.h"
#include "imaging/effects/previews.h"
#include "interface/own_messages.h"
#include "platform/windows/window.h"

CPreviewLoader::CPreviewLoader(KpxContext context, HWND window, SIZE box)
    : context(context)
    , window(window)
    , box(box)
    , notify(KpxNotifyCreateFromCallback(context, onNotify, this)) {}

CPreviewLoader::~CPreviewLoader() {
    for (const auto& [path, preview] : previews) {
        // Running requests are cancelled before the notification object they report to is closed.
        if (preview.request) KpxNotifyCancelOperation(preview.request);
        KBLDeleteImage(preview.image);
    }
    KpxNotifyClose(notify);
}

void CPreviewLoader::SetRunning(bool on) {
    running = on;
    pump();
}

// ---- requests -------------------------------------------------------------------------------------------------------

void CPreviewLoader::Request(const std::string& path, bool toFront) {
    if (path.empty()) return;
    // A path is queued at most once, so asking again just moves it.
    std::erase(queue, path);
    if (toFront)
        queue.push_front(path);
    else
        queue.push_back(path);
    pump();
}

HIMAGE CPreviewLoader::Lookup(const std::string& path) const {
    const auto found = previews.find(path);
    return found == previews.end() ? HIMAGE(0) : found->second.image;
}

HIMAGE CPreviewLoader::GetOrRequest(const std::string& path) {
    if (!previews.contains(path)) Request(path, true);
    return Lookup(path);
}

// A started path has a request while it loads and an image when it is ready. Neither means
// failure, also if the request couldn't be started.
bool CPreviewLoader::HasFailed(const std::string& path) const {
    const auto found = previews.find(path);
    return found != previews.end() && !found->second.request && !found->second.image;
}

void CPreviewLoader::Forget(const std::string& path) {
    const auto found = previews.find(path);
    if (found == previews.end() || found->second.request) return;
    KBLDeleteImage(found->second.image);
    previews.erase(found);
}

// ---- loading --------------------------------------------------------------------------------------------------------

void CPreviewLoader::pump() {
    constexpr size_t mostAtOnce = 4;
    while (running && loading.size() < mostAtOnce && !queue.empty()) {
        const std::string path = std::move(queue.front());
        queue.pop_front();
        // Covers failed paths too: they are tried again only after Forget().
        if (previews.contains(path)) continue;
        const KpxRequest request = KpxGetFilePreviewAsync(context, path.c_str(), notify);
        previews[path].request = request;
        if (request) loading[request] = path;
    }
}

int32_t CPreviewLoader::onNotify(void* user, KpxContext, int32_t code, uintptr_t first, uintptr_t second) {
    if (code == KpxPreviewReady) static_cast<CPreviewLoader*>(user)->onPreview(KpxRequest(first), HIMAGE(second));
    return 0;
}

void CPreviewLoader::onPreview(KpxRequest request, HIMAGE image) {
    // The image belongs to the receiver, so one without a known request is deleted here.
    const auto loaded = loading.extract(request);
    if (!loaded) {
        KBLDeleteImage(image);
        return;
    }
    if (image && box.cx > 0) image = KxlNormalizePreviewSize(image, box.cx, box.cy, true);
    // The string lives in `loaded`, not in a member, so it stays valid even if the loader is
    // deleted during SendMessage(). For the same reason pump() must run before it.
    const std::string& path = loaded.mapped();
    previews[path] = {nullptr, image};
    pump();
    SendMessage(window, MSG_PREVIEW_LIST, WPARAM(&path)); // the receiver may delete this loader
}
