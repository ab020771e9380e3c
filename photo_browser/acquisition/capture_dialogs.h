// The dialogs for capturing the screen.
#pragma once

#include "interface/image_button.h"
#include "interface/number_edit.h"
#include "photo_browser/acquisition/capture_settings.h"
#include "photo_browser/widgets/history_combo.h"
#include "platform/classes/dialog.h"

class CScreenCaptureDlg : public CDialog {
public:
    CScreenCaptureDlg(HWND owner, const std::string& folder);
    CaptureSettings settings;

private:
    const MessageMap& GetMessageMap() const override;
    bool OnInitDialog() override;
    void DoDataExchange(CDataExchange& data) override;
    void OnOK() override;
    void OnChoice();
    void OnBrowse();
    void OnFormat();
    void showFormat();

    int destination = 0, naming = 0; // indices of the selected radio buttons
    CHistoryCombo folders, prefixes;
    CImageButton browse;
    CNumberEdit start, step, digits;
};

// Asks for the file name of a captured picture.
class CCaptureNameDlg : public CDialog {
public:
    CCaptureNameDlg(HWND owner, std::string folder);
    std::string name;

private:
    bool OnInitDialog() override;
    void OnOK() override;

    const std::string folder;
    CHistoryCombo names;
};

// Shown if the user starts capturing while it is already active.
class CCaptureRunningDlg : public CDialog {
public:
    explicit CCaptureRunningDlg(HWND owner);
    bool wantsSettings = false;

private:
    const MessageMap& GetMessageMap() const override;
    void OnSettings();
};
