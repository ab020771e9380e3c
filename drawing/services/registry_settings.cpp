/*
 * Reads and writes typed values in the shared settings store. Everything ends in a number or a
 * text: flags and the parts of window positions and colours go through SaveRegInt() and
 * LoadRegInt(), while floats are stored as text. A window or colour gets its own key below the
 * section, with one value for each part. Limits apply to defaults as well as to stored values.
 */
#include "drawing/services/registry_settings.h"

#include <algorithm>
#include <array>

#include "platform/base/locale.h"
#include "platform/base/settings_store.h"
#include "platform/windows/window.h"

namespace {
SettingsRoot rootOf(int machine) { return machine ? SettingsRoot::machine : SettingsRoot::user; }
std::string keyOf(const std::string& section) { return GetRegRoot() + "\\" + section; }

template <typename T>
T limited(T value, T low, T high) {
    // Equal limits mean no limits. Otherwise the negated comparison also sends NaN to `low`.
    return low == high ? value : !(value >= low) ? low : std::min(value, high);
}

// Sixteen characters with six decimals: 1.5 becomes eight spaces and 1.500000.
std::string floatText(float value) { return formatNumber("%16.6f", double(value)); }

// The stored values of a window's position.
struct PlacementValue {
    const char* name;
    LONG* value;
};
// Saving and loading share this table, so their names can't differ. The pointers lead into
// `placement`, which must outlive the array. The four normal values stay last because
// firstOfNormal separates them by index.
auto valuesOf(WINDOWPLACEMENT& placement) {
    RECT& normal = placement.rcNormalPosition;
    return std::array<PlacementValue, 8>{{{"Min Position X", &placement.ptMinPosition.x},
                                          {"Min Position Y", &placement.ptMinPosition.y},
                                          {"Max Position X", &placement.ptMaxPosition.x},
                                          {"Max Position Y", &placement.ptMaxPosition.y},
                                          {"Normal Position Left", &normal.left},
                                          {"Normal Position Right", &normal.right},
                                          {"Normal Position Top", &normal.top},
                                          {"Normal Position Bottom", &normal.bottom}}};
}
constexpr size_t firstOfNormal = 4;
constexpr const char* showState = "Show state";
} // namespace

// The path is the same for both roots; rootOf() picks between them.
std::string GetRegRoot(int) { return "Software\\KAVEX\\Kavex Vectorion 5"; }

// The cast keeps the bits, so -7 is stored as 4294967289 and LoadRegInt() turns it back into -7.
void SaveRegInt(const std::string& section, const std::string& name, int value, int machine) {
    (void)SettingsStore::shared().setNumber(rootOf(machine), keyOf(section), name, uint32_t(value));
}
void SaveRegBOOL(const std::string& section, const std::string& name, int value, int machine) {
    SaveRegInt(section, name, value, machine);
}
void SaveRegFloat(const std::string& section, const std::string& name, float value, int machine) {
    SaveRegString(section, name, floatText(value), machine);
}
void SaveRegString(const std::string& section, const std::string& name, const std::string& text, int machine) {
    (void)SettingsStore::shared().setText(rootOf(machine), keyOf(section), name, text);
}

int LoadRegInt(const std::string& section, const std::string& name, int missing, int low, int high, int machine) {
    const auto stored = SettingsStore::shared().number(rootOf(machine), keyOf(section), name);
    // A default of 50 with the limits 0 and 10 gives 10.
    return limited(stored ? int(*stored) : missing, low, high);
}
int LoadRegBOOL(const std::string& section, const std::string& name, int missing, int machine) {
    // The equal limits switch limiting off, so a stored 2 comes back as 2, not as 1.
    return LoadRegInt(section, name, missing, 0, 0, machine);
}
float LoadRegFloat(const std::string& section, const std::string& name, float missing, float low, float high,
                   int machine) {
    // The default also goes through text and is rounded to six decimals. It replaces a missing
    // value, not a stored text that isn't a number.
    const std::string text = LoadRegString(section, name, floatText(missing), machine);
    return limited(float(parseNumber(text)), low, high);
}
std::string LoadRegString(const std::string& section, const std::string& name, const std::string& missing,
                          int machine) {
    return SettingsStore::shared().text(rootOf(machine), keyOf(section), name).value_or(missing);
}

void SaveRegWnd(const std::string& section, const std::string& name, HWND window, int machine) {
    WINDOWPLACEMENT placement;
    if (!GetWindowPlacement(window, &placement)) return;
    // LoadRegWnd() hands this rectangle to MoveWindow(), so the window's current outline is
    // stored.
    if (placement.showCmd == SW_SHOWNORMAL) GetWindowRect(window, &placement.rcNormalPosition);
    // Lives until the function returns and so spans all nine writes.
    const SettingsStore::Batch together(SettingsStore::shared());
    const std::string key = section + "\\" + name;
    SaveRegInt(key, showState, placement.showCmd, machine);
    for (const auto& [part, value] : valuesOf(placement))
        SaveRegInt(key, part, *value, machine);
}

void LoadRegWnd(const std::string& section, const std::string& name, HWND window, int machine) {
    WINDOWPLACEMENT placement;
    if (!GetWindowPlacement(window, &placement)) return;
    const int width = GetSystemMetrics(SM_CXSCREEN), height = GetSystemMetrics(SM_CYSCREEN);
    // The default leaves a tenth of the screen free on each side: 1000 by 800 gives 100, 80, 900,
    // 720.
    placement.rcNormalPosition = {width / 10, height / 10, width - width / 10, height - height / 10};
    const std::string key = section + "\\" + name;
    placement.showCmd = LoadRegInt(key, showState, SW_SHOWMAXIMIZED, 0, 32765, machine);
    const auto values = valuesOf(placement);
    // The first four values are limited to 0 to 10000. For the normal rectangle both limits are 0,
    // so negative coordinates are kept.
    for (size_t i = 0; i < values.size(); ++i)
        *values[i].value = LoadRegInt(key, values[i].name, *values[i].value, 0, i < firstOfNormal ? 0 : 10000, machine);
    // A main window that was minimised is shown maximised.
    if (placement.showCmd == SW_SHOWMINIMIZED && !GetParent(window)) placement.showCmd = SW_SHOWMAXIMIZED;
    SetWindowPlacement(window, placement);
    ShowWindow(window, placement.showCmd);
    // In other states the rectangle stays in the placement for when the window is restored.
    if (placement.showCmd != SW_SHOWNORMAL) return;
    const RECT& normal = placement.rcNormalPosition;
    MoveWindow(window, normal.left, normal.top, normal.width(), normal.height(), true);
}

// The colour is stored in its own model and as RGB. LoadRegColor() starts from the RGB value and
// then applies the model's data; it doesn't read the name.
void SaveRegColor(const std::string& section, const std::string& name, const CColor& color, int machine) {
    tagCOLORDATALITE data;
    color.GetCDLite(&data);
    const SettingsStore::Batch together(SettingsStore::shared());
    const std::string key = section + "\\" + name;
    SaveRegString(key, "Name", color.GetName(), machine);
    SaveRegInt(key, "color", int(data.color), machine);
    SaveRegInt(key, "RGBcolor", int(uint32_t(color)), machine);
    SaveRegInt(key, "type", data.model, machine);
    SaveRegInt(key, "reserved", 0, machine); // palettes exist only in this process, so no reference is stored
}
void SaveRegColor(const std::string& section, const std::string& name, uint32_t rgb, int machine) {
    SaveRegColor(section, name, CColor(rgb), machine);
}

// A palette colour is restored with its last value, as its palette doesn't exist any more.
CColor LoadRegColor(const std::string& section, const std::string& name, const CColor& missing, int machine) {
    tagCOLORDATALITE data;
    missing.GetCDLite(&data);
    auto read = [&](const char* part, uint32_t value) {
        return uint32_t(LoadRegInt(section + "\\" + name, part, int(value), 0, 0, machine));
    };
    CColor color(read("RGBcolor", uint32_t(missing)));
    // Each part falls back to its own value from `missing`. The structure is assigned anew, so
    // other fields filled from `missing` don't reach SetCDLite().
    data = {.model = int32_t(read("type", uint32_t(data.model))), .color = read("color", data.color)};
    color.SetCDLite(&data);
    return color;
}
