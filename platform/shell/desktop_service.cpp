#include "platform/shell/desktop_service.h"

#include "platform/base/module.h"

DesktopService* openDesktopService() {
    static DesktopService* const service = []() -> DesktopService* {
        auto module = loadModule("DesktopService");
        auto* get = module ? procAddress<GetDesktopService>(*module, "desktopService") : nullptr;
        return get ? get() : nullptr;
    }();
    return service;
}
