// Asks for the name of a new profile and for the profile to be copied. The new profile becomes the current one.
#pragma once

#include "graphic_filters/settings/profile_file.h"
#include "platform/classes/dialog.h"

class NewProfileDialog : public CDialog {
public:
    NewProfileDialog(ProfileFile& file, HWND owner);

private:
    bool OnInitDialog() override;
    void OnOK() override;

    ProfileFile& file;
};
