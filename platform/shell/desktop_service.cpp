#include "platform/shell/desktop_service.h"

#include <cstdlib>

#include "platform/base/module.h"

namespace {
// Keeps tests from changing the user's settings, which the desktop's libraries find by environment variables. These
// must be set while the library is loaded: later, other threads may read the environment at the same time and crash.
[[gnu::constructor]] void keepTestsApart() {
    if (!isTestRun()) return;
    setenv("XDG_DATA_HOME", userDataFolder().c_str(), 1);
    setenv("XDG_CONFIG_HOME", configFolder().c_str(), 1);
}
} // namespace

DesktopService* openDesktopService() {
    static DesktopService* const service = []() -> DesktopService* {
        auto module = loadModule("DesktopService");
        auto* get = module ? procAddress<GetDesktopService>(*module, "desktopService") : nullptr;
        return get ? get() : nullptr;
    }();
    return service;
}
