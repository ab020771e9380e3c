// The settings that the profile dialog of each format shows, and their controls. The dialogs themselves are resources;
// ProfileDialog runs all of them.
#pragma once

#include <span>

#include "graphic_filters/framework/profile.h"

// Radio buttons for the values of a setting. Without `values`, the values are the ids of the buttons.
struct SettingChoice {
    std::string_view key;
    int first, last;
    std::span<const int> values = {};
    int valueOf(int button) const { return values.empty() ? button : values[size_t(button - first)]; }
};

struct SettingSwitch {
    std::string_view key;
    int id;
    int on = 1;
};

struct SettingNumber {
    std::string_view key;
    int id;
    double least, most;
};

// Controls that are enabled only while a setting has this value or, with Different, any other value.
struct SettingNeed {
    int first, last;
    std::string_view key;
    int value;
    enum Condition { Equal, Different } condition = Equal;
    bool hides = false; // they are hidden instead of disabled
};

// A second setting that changes when the user chooses a value of the first one. The user can change it back.
struct SettingEffect {
    std::string_view key;
    int value;
    std::string_view changes;
    int to;
};

struct ProfileWindow {
    int dialog;
    const char *filter, *section;
    Profile (*usual)(); // defaults for settings that a profile doesn't have
    std::span<const SettingChoice> choices;
    std::span<const SettingSwitch> switches = {};
    std::span<const SettingNumber> numbers = {};
    std::span<const SettingNeed> needs = {};
    struct Value {
        std::string_view key;
        int value;
    };
    std::span<const Value> plainest = {}; // set by the button "Defaults"
    std::span<const SettingEffect> effects = {};
};
extern const ProfileWindow pdfProfiles, epsProfiles, illustratorProfiles, tiffProfiles;

// Lets the user choose, change and create profiles. False: the user cancelled, and nothing has changed. Returns true
// without a dialog if the filter has no profile file.
Result<bool> editProfiles(const ProfileWindow& window, HWND parent);
