/*
 * Writes byte counts with units from the platform's resources, either short and rounded or exact
 * and in groups of three digits.
 */
#include "platform/shell/size_text.h"

#include <fmt/format.h>

#include "Platform_shell_ids.h"
#include "platform/windows/resources.h"
#include "platform/windows/style.h"

std::string FormatFileSize(int64_t bytes) {
    using namespace Platform_ids;
    constexpr UINT units[] = {UnitBytes, UnitKilobytes, UnitMegabytes, UnitGigabytes};
    int64_t whole = bytes, tenth = 0;
    int step = 0;
    for (; whole > 1024 && step < 3; ++step) {
        // Dividing by 103 keeps the digit within 0 to 9, as 1023 / 103 is 9. So 10000 bytes give 9
        // and 784 / 103 = 7, shown as 9.7.
        tenth = whole % 1024 / 103;
        whole /= 1024;
    }
    const std::string unit = LoadString(platformResources(), units[step]);
    if (whole < 10 && tenth != 0) return fmt::format("{}.{} {}", whole, tenth, unit);
    return fmt::format("{} {}", whole + (tenth >= 5), unit);
}

std::string FormatByteCountGrouped(uint64_t value) {
    std::string digits = std::to_string(value);
    for (int place = int(digits.size()) - 3; place > 0; place -= 3)
        digits.insert(size_t(place), " ");
    return digits + " " + LoadString(platformResources(), Platform_ids::UnitBytes);
}
