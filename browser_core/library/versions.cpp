// Versions of the desktop's libraries, which callers check before they use newer functions.
#include "browser_core/library.h"

#include "platform/base/exported.h"
#include "platform/base/path.h"
#include "platform/base/text.h"

namespace {
constexpr uint32_t version(uint32_t major, uint32_t minor) { return major << 16 | minor; }

// The versions whose functions the platform layer provides.
constexpr struct {
    const char* library;
    uint32_t version;
} known[] = {{"comctl32.dll", version(6, 0)}, {"shell32.dll", version(6, 0)}};
} // namespace

uint32_t KpxGetDllVersion(const char* path) {
    return exported([&]() -> uint32_t {
        for (const auto& each : known)
            if (path && equalAsciiNoCase(path::fileName(path), each.library)) return each.version;
        return 0;
    });
}

uint32_t KpxGetCOMCTL32Version() { return KpxGetDllVersion("comctl32.dll"); }
