// A cache file, the preview settings, and the parent window for the shell's dialogs. A context is freed when the host
// and all objects that were opened in it have released it.
#pragma once

#include <atomic>
#include <memory>
#include <mutex>
#include <stop_token>
#include <utility>

#include "browser_core/contexts.h"
#include "browser_core/thumbnails/cache_file.h"

class Context {
public:
    static KpxContext create(const char* cachePath, const KpxPreviewParams* params);
    static std::shared_ptr<Context> find(KpxContext handle); // can be called on any thread

    // The current preview settings and cache file. previews() can be called on any thread.
    struct Previews {
        std::shared_ptr<CacheFile> cache;
        KpxPreviewParams params; // sizes at 96 dpi
        // Stop requested by changeCache(): previews made with these settings are outdated.
        std::stop_token replaced = {};
    };
    Previews previews() const;
    bool changeCache(const char* cachePath, const KpxPreviewParams& params);

    KpxContext handle = nullptr;
    HWND parentWindow = nullptr;
    std::atomic<int> suspensions = 0; // if not 0, KpxCheckForEvents() skips its folders

    void addReference() { ++references; }
    bool release(); // true: it was the last reference

private:
    int references = 1;
    mutable std::mutex lock;
    std::stop_source replacing;
    Previews current{.replaced = replacing.get_token()};
};

// A counted reference to a context. To be used on the owner's thread only.
class ContextReference {
public:
    explicit ContextReference(std::shared_ptr<Context> context)
        : context(std::move(context)) {
        this->context->addReference();
    }
    ContextReference(ContextReference&&) noexcept = default;
    ContextReference& operator=(ContextReference&&) = delete;
    ~ContextReference() {
        if (context) context->release();
    }
    Context* operator->() const { return context.get(); }
    const std::shared_ptr<Context>& get() const { return context; }

private:
    std::shared_ptr<Context> context;
};
