// Asks how a new profile is called, and from which one it is copied. It is the current one afterwards.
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
