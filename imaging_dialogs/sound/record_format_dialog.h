// Lets the user choose the format for recording a note or for converting it.
#pragma once

#include "imaging_dialogs/base/imaging_dialog.h"
#include "platform/media/sound.h"

class CRecordFormatDlg : public CImagingDialog {
public:
    explicit CRecordFormatDlg(HWND owner, std::string title = {});

    SoundFormat format{2, 44100, 16};
    bool isPacked = false;

private:
    void PrepareTemplate(DialogTemplate& description) override;
    bool OnInitDialog() override;
    void OnOK() override;
    const std::string title;
};
