// The window in which a filter's profiles are chosen and changed. It writes into the profile file's text at once, and
// that onto the disk with OK.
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
    bool press(int id); // false: it belongs to no setting
    void takeNumber(const SettingNumber& number);
    bool checkNumbers(); // false: one lay outside its limits; the user was told, and the usual one stands there now

    void showProfiles();
    void show();
    void showChoice(const SettingChoice& choice);
    void enableControls();
    bool isMet(const SettingNeed& need) const;
    bool isUsable(int id) const;
    bool leaveUnusable(); // choices that can't be used; true: there was one

    const ProfileWindow& window;
    ProfileFile& file;
    const Profile usual;
    const bool hasPrinter;
    CComboBox profiles;
    bool isShowing = false; // the numbers that come now aren't the user's
};
