/*
 * Writes byte counts as texts, either shortened to a fitting unit or in full with the digits in
 * groups of three.
 */
#include "photo_browser/base/size_text.h"

#include <fmt/format.h>

#include "KPX5Res_program_ids.h"
#include "photo_browser/base/application.h"

std::string FormatFileSize(int64_t bytes) {
    constexpr UINT units[] = {KPX5Res_ids::UnitBytes, KPX5Res_ids::UnitKilobytes, KPX5Res_ids::UnitMegabytes,
                              KPX5Res_ids::UnitGigabytes};
    int64_t whole = bytes, tenth = 0;
    int step = 0;
    for (; whole > 1024 && step < 3; ++step) {
        // The divisor 103 keeps this a single digit: the largest remainder gives 1023 / 103 = 9.
        tenth = whole % 1024 / 103;
        whole /= 1024;
    }
    const std::string unit = GetAppText(units[step]);
    if (whole < 10 && tenth != 0) return fmt::format("{}.{} {}", whole, tenth, unit);
    return fmt::format("{} {}", whole + (tenth >= 5), unit);
}

std::string FormatByteCountGrouped(uint64_t value) {
    std::string digits = std::to_string(value);
    // Goes from right to left so that the remaining places stay valid: 1234567 becomes 1 234 567.
    for (int place = int(digits.size()) - 3; place > 0; place -= 3)
        digits.insert(size_t(place), " ");
    return digits + " " + GetAppText(KPX5Res_ids::UnitBytes);
}
