// The dialog in which users choose and change the profiles of a filter. Each change goes into the ProfileFile at once;
// OK saves that to the disk.
#pragma once

#include "graphic_filters/settings/profile_file.h"
#include "graphic_filters/settings/profile_window.h"
#include "platform/classes/choice_controls.h"
#include "platform/classes/dialog.h"

class ProfileDialog : public CDialog {
public:
    ProfileDialog(const ProfileWindow& window, ProfileFile& file, HWND owner);

private:
    const MessageMap& GetMessageMap() const override;
    Answer OnCommand(UINT id, int code, HWND control) override;
    bool OnInitDialog() override;
    void OnOK() override;
    void OnProfile();
    void OnNew();
    void OnDelete();
    void OnFonts();
    void OnDefaults();

    std::string text(std::string_view key) const;
    int value(std::string_view key) const;
    bool press(int id); // false: the button belongs to no setting
    void takeNumber(const SettingNumber& number);
    // False if a number was outside its limits. The user is told, and it is replaced by the default.
    bool checkNumbers();

    void showProfiles();
    void show();
    void showChoice(const SettingChoice& choice);
    void enableControls();
    bool isMet(const SettingNeed& need) const;
    bool isUsable(int id) const;
    bool leaveUnusable(); // replaces one selected choice that can't be used; false: there was none

    const ProfileWindow& window;
    ProfileFile& file;
    const Profile usual;
    const bool hasPrinter;
    CComboBox profiles;
    bool isShowing = false; // EN_CHANGE then comes from show(), not from the user
};
