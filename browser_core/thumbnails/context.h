// What is opened together: a cache file, how previews are made, the owner of the shell's dialogs. It lives until the
// host and everything that was opened in it have let go.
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
    static std::shared_ptr<Context> find(KpxContext handle); // from any thread

    // How previews are made at the moment, and where they are kept. From any thread.
    struct Previews {
        std::shared_ptr<CacheFile> cache;
        KpxPreviewParams params;       // sizes at 96 dpi
        std::stop_token replaced = {}; // what is still being made for them is of no use any more
    };
    Previews previews() const;
    bool changeCache(const char* cachePath, const KpxPreviewParams& params);

    KpxContext handle = nullptr;
    HWND parentWindow = nullptr;
    std::atomic<int> suspensions = 0; // while not 0, the pump leaves its folders alone

    void addReference() { ++references; }
    bool release(); // true = it was the last one

private:
    int references = 1;
    mutable std::mutex lock;
    std::stop_source replacing;
    Previews current{.replaced = replacing.get_token()};
};

// Holds a context. On the owner's thread only.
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
