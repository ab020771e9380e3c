#include "platform/shell/desktop_service.h"

#include <cstdlib>

#include "platform/base/module.h"

namespace {
// The libraries find the user's choices by themselves, and tests must not change them. Done at loading:
// later, other threads read the environment, and would crash when it moves.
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
