/*
 * Chooses the unit by dividing by 1000 until less than 1000 is left or TB is reached: 3,000,000
 * leaves 3000, then 3, so the second unit, MB, is taken. Smaller numbers are shown as whole bytes.
 */
#include "file_dialogs/byte_sizes.h"

#include <fmt/format.h>

#include "FileDlg5Res_file_dialog_ids.h"
#include "file_dialogs/state.h"
#include "platform/windows/resources.h"

std::string FormatByteSizeShort(uint64_t bytes) {
    struct Unit {
        const char* name;
        int decimals;
    };
    constexpr Unit units[] = {{"kB", 1}, {"MB", 2}, {"GB", 3}, {"TB", 3}};
    double size = double(bytes);
    const Unit* unit = nullptr;
    for (uint64_t rest = bytes; rest >= 1000 && unit != &units[3]; rest /= 1000) {
        unit = unit ? unit + 1 : units;
        size /= 1024;
    }
    return unit ? fmt::format("{:.{}f} {}", size, unit->decimals, unit->name)
                : fmt::format("{} {}", bytes, LoadString(ownTexts(), FileDlg5Res_ids::UnitBytes));
}
