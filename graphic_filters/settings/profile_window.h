// Which settings the window of a format shows, and where. The windows themselves are dialogs of the resources; one
// class (profile_dialog.h) runs them all.
#pragma once

#include <span>

#include "graphic_filters/framework/profile.h"

// Buttons of which one is pressed. Their ids are the values, unless these are named.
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

// Controls that can be used only while a setting has this value, or any other one.
struct SettingNeed {
    int first, last;
    std::string_view key;
    int value;
    enum Condition { Equal, Different } condition = Equal;
    bool hides = false; // else they are greyed
};

// What else changes when the user chooses a value. He can change it back.
struct SettingEffect {
    std::string_view key;
    int value;
    std::string_view changes;
    int to;
};

struct ProfileWindow {
    int dialog;
    const char *filter, *section;
    Profile (*usual)(); // for what a profile doesn't name
    std::span<const SettingChoice> choices;
    std::span<const SettingSwitch> switches = {};
    std::span<const SettingNumber> numbers = {};
    std::span<const SettingNeed> needs = {};
    struct Value {
        std::string_view key;
        int value;
    };
    std::span<const Value> plainest = {}; // what the button "Defaults" sets
    std::span<const SettingEffect> effects = {};
};
extern const ProfileWindow pdfProfiles, epsProfiles, illustratorProfiles, tiffProfiles;

// Lets the user choose a profile, change it, and make new ones. False: he cancelled, and all is as it was. Without a
// profile file there is nothing to choose.
Result<bool> editProfiles(const ProfileWindow& window, HWND parent);
