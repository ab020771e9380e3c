// A callback of the host or of the library itself. To be used on the owner's thread only.
#pragma once

#include <optional>

#include "browser_core/thumbnails/context.h"

class Notify {
public:
    static KpxNotify create(KpxContext context, KpxNotifyCallback callback, void* user);
    static std::shared_ptr<Notify> find(KpxNotify handle);
    // A callback of the library itself, without a handle.
    static std::shared_ptr<Notify> internal(std::shared_ptr<Context> context, KpxNotifyCallback callback, void* user);

    bool isOpen() const { return context.has_value(); }
    KpxNotify handle() const { return name; } // null after close(), and for internal ones
    int32_t deliver(int32_t code, uintptr_t first, uintptr_t second);
    int32_t deliver(int32_t code, const void* second) { return deliver(code, 0, reinterpret_cast<uintptr_t>(second)); }
    void close();

private:
    std::optional<ContextReference> context;
    KpxNotifyCallback callback = nullptr;
    void* user = nullptr;
    KpxNotify name = nullptr;
};
