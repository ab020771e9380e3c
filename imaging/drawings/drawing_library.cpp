/*
 * Loads the module at the first use and frees it after the last, under one recursive lock. open()
 * and close() keep the count, in which a failed load is included too. A Call holds the lock for
 * its whole life, and the exported pair works on the shared instance.
 */
#include "imaging/drawings/drawing_library.h"

#include "common/components/component_calls.h"
#include "imaging/core/errors.h"
#include "imaging/drawings/drawings.h"
#include "platform/base/module.h"

DrawingLibrary& DrawingLibrary::shared() {
    static DrawingLibrary library;
    return library;
}

int DrawingLibrary::open() {
    std::lock_guard guard(lock);
    if (!module) {
        if (const auto loaded = loadModule("KMF5")) {
            module = *loaded;
            KceInitialize();
            KceCreateInstance(CLSID_VnxLibraryLifetime, nullptr, 1, IUnknown::iid, lifetime.outVoid());
        }
    }
    return ++uses;
}

void DrawingLibrary::close() {
    std::lock_guard guard(lock);
    if (uses == 0 || --uses > 0 || !module) return;
    // The object depends on code in the module, so it is released first and the module freed last.
    lifetime.reset();
    KceUninitialize();
    freeModule(std::exchange(module, nullptr));
}

DrawingLibrary::Call::Call()
    : library(shared())
    , guard(library.lock) {
    if (!library.module) return;
    if (const auto impersonate = procAddress<int()>(library.module, "KmfImpersonateMainThread")) cookie = impersonate();
}

DrawingLibrary::Call::~Call() {
    if (!library.module || cookie == 0) return;
    if (const auto revert = procAddress<int(int)>(library.module, "KmfRevertImpersonation")) revert(cookie);
}

int KVLInitLibraries() {
    return exported([] { return DrawingLibrary::shared().open(); });
}

void KVLFreeLibraries() {
    exported([] { DrawingLibrary::shared().close(); });
}
