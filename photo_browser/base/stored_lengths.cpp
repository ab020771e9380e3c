/*
 * Lengths pass through whole units in both directions, so they can change by rounding: at scale
 * 1.5, 100 pixels are stored as 67.
 */
#include "photo_browser/base/stored_lengths.h"

#include <cmath>

#include "photo_browser/base/settings.h"
#include "platform/graphics/scale.h"

namespace {
int fromPixels(int pixels) { return int(std::lround(pixels / screenScale())); }
} // namespace

// The default is in pixels, but both limits are in stored units.
int SettingsReadLength(const std::string& section, const std::string& name, int missing, int least, int most) {
    return px(SettingsReadInt(section, name, fromPixels(missing), least, most));
}

void SettingsWriteLength(const std::string& section, const std::string& name, int pixels) {
    SettingsWriteInt(section, name, fromPixels(pixels));
}
