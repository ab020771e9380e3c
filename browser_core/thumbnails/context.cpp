#include "browser_core/thumbnails/context.h"

#include "browser_core/thumbnails/recent_previews.h"
#include "platform/base/handle_table.h"

namespace {
HandleTable<KpxContext, Context>& table() {
    static HandleTable<KpxContext, Context> contexts;
    return contexts;
}
} // namespace

KpxContext Context::create(const char* cachePath, const KpxPreviewParams* params) {
    auto context = std::make_shared<Context>();
    if (params) context->current.params = *params;
    if (cachePath && *cachePath) {
        context->current.cache = CacheFile::openOrCreate(cachePath, context->current.params);
        if (context->current.cache)
            context->current.params = context->current.cache->settings().value_or(context->current.params);
    }
    return context->handle = table().add(context);
}

std::shared_ptr<Context> Context::find(KpxContext handle) { return table().find(handle); }

Context::Previews Context::previews() const {
    std::lock_guard guard(lock);
    return current;
}

bool Context::changeCache(const char* cachePath, const KpxPreviewParams& params) {
    if (const auto old = previews().cache) old->remove();
    auto cache = CacheFile::create(cachePath, params);
    {
        std::lock_guard guard(lock);
        replacing.request_stop();
        replacing = std::stop_source();
        current = {cache, params, replacing.get_token()};
    }
    RecentPreviews::shared().clear(); // they have the previous size
    return cache != nullptr;
}

bool Context::release() {
    if (--references > 0) return false;
    table().remove(handle);
    if (const auto cache = previews().cache) cache->compact(false);
    return true;
}
