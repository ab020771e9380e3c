/*
 * Converts RGB colours, with red in the lowest byte, to inks and writes them as operators, k for
 * filling and K for stroking. Gray uses black ink alone: 0x808080 becomes 0 0 0 0.498.
 */
#include "graphic_filters/export/psexport/inks.h"

#include <fmt/format.h>

// Black replaces the part common to all inks: red 204, green 102, blue 51 gives 0.2, 0.6, 0.8 and
// thus 0, 0.4, 0.6, 0.2.
Inks inksOf(COLORREF color) {
    const auto ink = [&](int shift) { return 1 - (color >> shift & 0xFF) / 255.0; };
    const double cyan = ink(0), magenta = ink(8), yellow = ink(16);
    const bool isGray = cyan == magenta && magenta == yellow;
    const double black = isGray || (cyan < magenta && cyan < yellow) ? cyan
                         : magenta < cyan && magenta < yellow        ? magenta
                                                                     : 0;
    return {cyan - black, magenta - black, yellow - black, black};
}

std::string inkLine(const Inks& inks, ColorUse use) {
    return fmt::format("  {:.3f} {:.3f} {:.3f} {:.3f} {}", inks[0], inks[1], inks[2], inks[3],
                       use == ColorUse::Area ? 'k' : 'K');
}
