/*
 * Takes one file at a time through an asynchronous request to the core and owns the result until
 * it is replaced or released. Load() or Refine() starts a request, OnNotify() compares the answer
 * with the request still awaited, and Deliver() stores it and calls `ready`. Path, kind and file
 * stamp describe the content together, so Release() resets them together. Attach() must come
 * before Load(), since it sets the core, the notification and the callback.
 */
#include "photo_browser/viewer/viewer_load_slot.h"

#include <algorithm>
#include <utility>

#include "browser_core/contexts.h"
#include "browser_core/formats.h"
#include "browser_core/previews.h"
#include "imaging/core/formats.h"
#include "imaging/core/images.h"
#include "photo_browser/base/missing_parts.h"
#include "platform/shell/volumes.h"
#include "platform/windows/window.h"

namespace {
// The window may be on a second monitor that is larger than the first.
KpxImageRoom roomFor(SIZE place) {
    // The second size is never below that of the primary screen: a window of 2560 x 1000 with a
    // screen of 1920 x 1080 gives 2560 x 1080.
    return {place,
            {std::max(place.cx, GetSystemMetrics(SM_CXSCREEN)), std::max(place.cy, GetSystemMetrics(SM_CYSCREEN))}};
}

bool hasContent(const KpxLoadedImage& item) { return item.image || item.flic || item.object; }
} // namespace

CViewerLoadSlot::~CViewerLoadSlot() {
    // The pending request is cancelled before the notification that carries `this` is closed.
    Release();
    KpxNotifyClose(notify);
}

void CViewerLoadSlot::Attach(KpxContext newCore, std::function<void(CViewerLoadSlot&)> newReady) {
    core = newCore;
    ready = std::move(newReady);
    notify = KpxNotifyCreateFromCallback(core, OnNotify, this);
}

bool CViewerLoadSlot::Load(const std::string& file, SIZE newUsefulSize) {
    Release();
    path = file;
    const bool isSilent = isOutOfReach(file);
    // Taken before loading starts, so that Holds() notices a change that happens during loading.
    state = isSilent ? std::nullopt : FileStamp::of(file);
    kind = isSilent ? KpxNoImage : KpxGetImageType(file.c_str());
    Touch();
    if (kind == KpxNoImage) {
        Deliver({});
        return true;
    }
    usefulSize = newUsefulSize;
    request = KpxGetFileImageAsync(core, path.c_str(), notify, roomFor(usefulSize));
    if (!request) Release();
    return request;
}

void CViewerLoadSlot::Refine(SIZE wanted) {
    if (kind != KpxBitmap || (wanted.cx <= usefulSize.cx && wanted.cy <= usefulSize.cy)) return;
    const SIZE former = std::exchange(usefulSize, wanted);
    const SIZE size{KBLWidth(loaded.image), KBLHeight(loaded.image)};
    // One side that reaches the wanted size is sufficient: 1000 x 667 is enough for 1000 x 800.
    // While nothing is loaded yet, the running request is kept for formats other than JPEG, unless
    // the screen size for the core has changed.
    const bool isEnough = loaded.image
                              ? size == loaded.wholeSize || size.cx >= wanted.cx || size.cy >= wanted.cy
                              : KBLGetFormatFileNDA(path.c_str()) != jpegFormat && // others have the size of the screen
                                    roomFor(wanted).screen == roomFor(former).screen;
    if (isEnough || isOutOfReach(path)) return;
    const KpxRequest larger = KpxGetFileImageAsync(core, path.c_str(), notify, roomFor(usefulSize));
    if (!larger) return;
    // The former request is cancelled only now, so that it can still deliver if the larger one
    // couldn't be started.
    KpxNotifyCancelOperation(std::exchange(request, larger));
    state = FileStamp::of(path);
}

int32_t CViewerLoadSlot::OnNotify(void* user, KpxContext, int32_t code, uintptr_t first, uintptr_t second) {
    if (code != KpxImageReady) return 0;
    auto* slot = static_cast<CViewerLoadSlot*>(user);
    auto item = *reinterpret_cast<KpxLoadedImage*>(second);
    // The slot takes over the image with the notification, so a result that is no longer awaited
    // must be freed here.
    if (slot->request && reinterpret_cast<KpxRequest>(first) == slot->request)
        slot->Deliver(item);
    else
        KpxFreeLoadedImage(&item);
    return 0;
}

void CViewerLoadSlot::Deliver(KpxLoadedImage item) {
    request = nullptr;
    if (loaded.image && !item.image) return; // if a larger version can't be loaded, keeps the current one
    failure = hasContent(item) ? "" : WhyNotOpened(path);
    // The previous image is freed after `ready`, since the receiver still uses it until then.
    KpxLoadedImage former = std::exchange(loaded, item);
    // A file of a known type without content leaves the slot free, so Holds() returns false for it
    // and it can be tried again. The failure text survives, since Release() doesn't clear it.
    if (item.type != KpxNoImage && !hasContent(item)) Release();
    if (!path.empty()) kind = item.type;
    ready(*this);
    KpxFreeLoadedImage(&former);
}

void CViewerLoadSlot::Release() {
    if (request) KpxNotifyCancelOperation(std::exchange(request, nullptr));
    KpxFreeLoadedImage(&loaded);
    loaded = {};
    kind = KpxNoImage;
    path.clear();
    state.reset();
    lastUse = 0;
}

bool CViewerLoadSlot::Holds(const std::string& file) const {
    if (!HoldsName(file)) return false;
    // A missing file may be created later.
    return isOutOfReach(file) ? kind != KpxNoImage : FileStamp::of(file) == state;
}

void CViewerLoadSlot::Touch() {
    // Shared by all slots and counted from 1, so a released slot with its 0 ranks as older than
    // those in use.
    static uint64_t uses = 0; // several may happen within a millisecond
    lastUse = ++uses;
}
