// Saves and restores the position and state of windows.
#include "photo_browser/base/settings.h"
#include "platform/base/settings_store.h"
#include "platform/graphics/bitmap.h"
#include "platform/windows/window.h"

namespace {
// "Test" and "Main" give "Test\Main". Saving and restoring must build the same key.
std::string sectionOf(std::string_view section, std::string_view name) {
    return std::string(section).append("\\").append(name);
}
} // namespace

void SaveWindowPlacement(std::string_view section, std::string_view name, HWND window) {
    WINDOWPLACEMENT place;
    if (!GetWindowPlacement(window, &place)) return;
    // The placement holds workspace coordinates, which differ from screen coordinates if a taskbar
    // lies at the top or left. The real rectangle is therefore stored for a window in its normal
    // state.
    if (place.showCmd == SW_SHOWNORMAL) GetWindowRect(window, &place.rcNormalPosition);

    // Must live until the end of the function, so that all the writes below fall into one batch.
    const SettingsStore::Batch together(SettingsStore::shared());
    const std::string key = sectionOf(section, name);
    SettingsWriteInt(key, "Show state", place.showCmd);
    SettingsWriteInt(key, "Min Position X", place.ptMinPosition.x);
    SettingsWriteInt(key, "Min Position Y", place.ptMinPosition.y);
    SettingsWriteInt(key, "Max Position X", place.ptMaxPosition.x);
    SettingsWriteInt(key, "Max Position Y", place.ptMaxPosition.y);
    SettingsWriteInt(key, "Normal Position Left", place.rcNormalPosition.left);
    SettingsWriteInt(key, "Normal Position Right", place.rcNormalPosition.right);
    SettingsWriteInt(key, "Normal Position Top", place.rcNormalPosition.top);
    SettingsWriteInt(key, "Normal Position Bottom", place.rcNormalPosition.bottom);
}

void RestoreWindowPlacement(std::string_view section, std::string_view name, HWND window) {
    WINDOWPLACEMENT place;
    // The current placement supplies the defaults for the minimized and maximized positions.
    if (!GetWindowPlacement(window, &place)) return;
    const std::string key = sectionOf(section, name);
    const int width = GetSystemMetrics(SM_CXSCREEN), height = GetSystemMetrics(SM_CYSCREEN);

    place.showCmd = SettingsReadInt(key, "Show state", SW_SHOWMAXIMIZED, 0, 32765);
    place.ptMinPosition = {SettingsReadInt(key, "Min Position X", place.ptMinPosition.x),
                           SettingsReadInt(key, "Min Position Y", place.ptMinPosition.y)};
    place.ptMaxPosition = {SettingsReadInt(key, "Max Position X", place.ptMaxPosition.x),
                           SettingsReadInt(key, "Max Position Y", place.ptMaxPosition.y)};
    const auto edge = [&](const char* value, int missing) { return SettingsReadInt(key, value, missing, 0, 10000); };
    // Leaves a tenth of the screen free on each side: 1920 x 1080 gives 192, 108, 1728, 972.
    const RECT usual{width / 10, height / 10, width - width / 10, height - height / 10};
    RECT& normal = place.rcNormalPosition;
    normal = {edge("Normal Position Left", usual.left), edge("Normal Position Top", usual.top),
              edge("Normal Position Right", usual.right), edge("Normal Position Bottom", usual.bottom)};
    // Edges that leave no width or height, such as left and right both at 9000, would make the
    // window invisible.
    if (normal.empty()) normal = usual;

    // Hidden, minimized and unknown states would leave a main window out of sight, so it is
    // maximized instead. A window with a parent keeps its stored state.
    const bool showsNothing = place.showCmd != SW_SHOWNORMAL && place.showCmd != SW_SHOWMAXIMIZED;
    if (showsNothing && !GetParent(window)) place.showCmd = SW_SHOWMAXIMIZED;
    SetWindowPlacement(window, place);
    ShowWindow(window, place.showCmd);
    // This call fills `place` again, and `normal` refers to a part of it. MoveWindow below
    // therefore gets the rectangle that the system holds after SetWindowPlacement, not the one
    // read from the settings.
    if (place.showCmd != SW_SHOWNORMAL || !GetWindowPlacement(window, &place)) return;
    MoveWindow(window, normal.left, normal.top, normal.width(), normal.height(), true);
}
