#include "platform/shell/size_text.h"

#include "Platform_shell_ids.h"
#include "platform/base/locale.h"
#include "platform/windows/resources.h"
#include "platform/windows/style.h"

std::string sizeText(uint64_t bytes) {
    constexpr uint64_t kilobyte = 1024;
    if (bytes < kilobyte) return FormatString(platformResources(), Platform_ids::BytesText, bytes);
    constexpr UINT units[] = {Platform_ids::KilobytesText, Platform_ids::MegabytesText, Platform_ids::GigabytesText};
    double size = double(bytes) / kilobyte;
    size_t unit = 0;
    for (; size >= 1000 && unit + 1 < std::size(units); ++unit)
        size /= kilobyte;
    return FormatString(platformResources(), units[unit], formatNumber(size < 100 ? "%.1f" : "%.0f", size));
}
