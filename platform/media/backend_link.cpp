#include "platform/media/backend_link.h"

#include "platform/base/file.h"
#include "platform/base/module.h"
#include "platform/media/player.h"

namespace {
constexpr char moduleName[] = "MediaBackend";
}

// Checks only whether the plug-in exists: starting the media libraries takes long, and the browser asks this when it
// starts.
bool mediaAvailable() {
    static const bool available = fileExists(libraryFolder() + "/lib" + moduleName + ".so");
    return available;
}

MediaBackend* openMediaBackend() {
    static MediaBackend* const backend = []() -> MediaBackend* {
        auto module = loadModule(moduleName);
        auto* create = module ? procAddress<MediaBackendFunction>(*module, "mediaBackend") : nullptr;
        return create ? create() : nullptr;
    }();
    return backend;
}
