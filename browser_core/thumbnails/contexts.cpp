#include "browser_core/contexts.h"

#include "browser_core/thumbnails/notify.h"
#include "imaging/core/formats.h"
#include "platform/base/exported.h"

KpxContext KpxContextCreate_V5(const char* cachePath, const KpxPreviewParams* params) {
    return exported([&] { return Context::create(cachePath, params); });
}

KpxContext KpxContextCreate(const char* cachePath, int capacity) {
    return exported([&] {
        const KpxPreviewParams params{.capacity = capacity};
        return Context::create(cachePath, &params);
    });
}

int KpxContextClose(KpxContext context) {
    return exported([&] {
        const auto closed = Context::find(context);
        return closed && closed->release();
    });
}

int KpxContextChangeCache_V5(KpxContext context, const char* cachePath, const KpxPreviewParams* params) {
    return exported([&]() -> int {
        const auto changed = Context::find(context);
        if (!changed || !cachePath || !*cachePath || !params || params->capacity == 0) return 0;
        if (params->storage != 0 && params->storage != jpegFormat) return 0;
        return changed->changeCache(cachePath, *params);
    });
}

int KpxContextChangeCache(KpxContext context, const char* cachePath, int capacity) {
    return exported([&]() -> int {
        KpxPreviewParams params;
        if (capacity == 0 || !KpxContextGetCacheInfo_V5(context, &params)) return 0;
        params.capacity = capacity;
        return KpxContextChangeCache_V5(context, cachePath, &params);
    });
}

int KpxContextGetCacheInfo_V5(KpxContext context, KpxPreviewParams* params) {
    return exported([&]() -> int {
        if (!params) return 0;
        const auto asked = Context::find(context);
        const auto previews = asked ? asked->previews() : Context::Previews{.params = {0, 0, 0, 0, 0, 0}};
        const auto settings = previews.cache ? previews.cache->settings() : std::nullopt;
        *params = settings.value_or(previews.params);
        return settings.has_value();
    });
}

int KpxContextGetCacheInfo(KpxContext context, int* used, int* capacity) {
    return exported([&] {
        KpxPreviewParams params;
        const int known = KpxContextGetCacheInfo_V5(context, &params);
        if (used) *used = known ? params.used : -1;
        if (capacity) *capacity = known ? params.capacity : -1;
        return known;
    });
}

HWND KpxContextSetParentWindow(KpxContext context, HWND window) {
    return exported([&] {
        const auto changed = Context::find(context);
        return changed ? std::exchange(changed->parentWindow, window) : nullptr;
    });
}

int KpxContextFolderRescan(KpxContext context, int resume) {
    return exported([&]() -> int {
        const auto changed = Context::find(context);
        if (!changed) return 0;
        return resume ? --changed->suspensions : ++changed->suspensions;
    });
}

void KpxContextSetPreviewMode(KpxContext, int, int, int, int) {}

KpxNotify KpxNotifyCreateFromCallback(KpxContext context, KpxNotifyCallback callback, void* user) {
    return exported([&] { return Notify::create(context, callback, user); });
}

void KpxNotifyClose(KpxNotify notify) {
    exported([&] {
        if (const auto closed = Notify::find(notify)) closed->close();
    });
}
