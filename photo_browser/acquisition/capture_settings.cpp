/*
 * Keeps the capture options in one section of the program's settings. Load() supplies a default
 * for each missing number, and Save() writes the same keys, so a key or conversion that changes in
 * one must change in the other.
 */
#include "photo_browser/acquisition/capture_settings.h"

#include "imaging/core/formats.h"
#include "photo_browser/base/settings.h"

namespace {
constexpr const char* section = "Dialogs\\ScreenCapture";

int read(const char* name, int missing) { return SettingsReadInt(section, name, missing); }
void write(const char* name, int value) { SettingsWriteInt(section, name, value); }
// Used only if no depth is stored: 8 bits for the two formats named here, 24 for others.
int usualDepth(int format) { return format == gifFormat || format == wpgFormat ? 8 : 24; }
} // namespace

// The settings store indices of radio buttons; 0 is the first one of each pair.
void CaptureSettings::Load() {
    // A missing value counts as 0 and thus gives true, the first button.
    opensEditor = read("OpenEditor", 0) == 0;
    asksName = read("NameAsk", 0) == 0;
    hasPointer = read("IncludeCursor", 0) != 0;
    prefix = SettingsReadString(section, "Prefix");
    start = read("Start", 0);
    step = read("Step", 1);
    digits = read("Digits", 3);
    format = {.format = read("Format", pngFormat),
              .options = read("CompressionType", 0),
              .quality = double(read("CompressionQuality", 0)),
              .colorMode = read("ColorConfig", 0),
              .flags = uint32_t(read("Flags", 0))};
    // Needs the format that was read above.
    depth = read("BitDepth", usualDepth(format.format));
    palette = read("Palette", 0);
    dithering = read("Dithering", 0);
}

void CaptureSettings::Save() const {
    write("OpenEditor", !opensEditor);
    write("NameAsk", !asksName);
    write("IncludeCursor", hasPointer);
    SettingsWriteString(section, "Prefix", prefix);
    KeepCaptureStart(start);
    write("Step", step);
    write("Digits", digits);
    write("Format", format.format);
    write("CompressionType", format.options);
    // Stored as a whole number, so 82.6 comes back as 82.
    write("CompressionQuality", int(format.quality));
    write("ColorConfig", format.colorMode);
    write("Flags", int(format.flags));
    write("BitDepth", depth);
    write("Palette", palette);
    write("Dithering", dithering);
}

// Lets the number be stored alone, without touching the other options.
void KeepCaptureStart(int number) { write("Start", number); }
