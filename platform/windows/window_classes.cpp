/*
 * Keeps one table of window classes under lower-case names, used when classes are registered,
 * queried and looked up for a new window. Lookups return shared pointers, so a class that has been
 * removed lives on for its holders.
 */
#include "platform/windows/window_classes.h"

#include "platform/base/text.h"
#include "platform/windows/controls/control.h"

WindowClasses& WindowClasses::instance() {
    static WindowClasses classes;
    return classes;
}

std::shared_ptr<const WindowClass> WindowClasses::find(std::string_view name) const {
    std::string folded = lowerText(name);
    auto found = classes.find(folded);
    if (found == classes.end()) {
        // The platform's own controls are registered when a class isn't found for the first time.
        static const bool controls = (registerControls(), true);
        // Searches again, since the registration may have just added the class. The static runs it
        // once, so later misses merely repeat the search. registerControls() must not call find(),
        // which would enter the static's initialization a second time.
        found = controls ? classes.find(folded) : found;
    }
    return found == classes.end() ? nullptr : found->second;
}

bool WindowClasses::add(const WNDCLASS& windowClass) {
    if (windowClass.lpszClassName.empty() || !windowClass.lpfnWndProc) return false;
    std::string folded = lowerText(windowClass.lpszClassName);
    return classes.emplace(folded, std::make_shared<WindowClass>(WindowClass{windowClass})).second;
}

bool WindowClasses::remove(std::string_view name) { return classes.erase(lowerText(name)) > 0; }

bool RegisterClass(const WNDCLASS& windowClass) { return WindowClasses::instance().add(windowClass); }
bool GetClassInfo(std::string_view name, WNDCLASS* out) {
    auto found = WindowClasses::instance().find(name);
    if (found && out) *out = *found;
    return found != nullptr;
}
