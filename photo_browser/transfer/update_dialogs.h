// The dialogs for updates: the reminder, the check for a newer version, and the connection settings.
#pragma once

#include "interface/hyper_link.h"
#include "photo_browser/transfer/update_check.h"
#include "photo_browser/transfer/web_proxy_dialog.h"
#include "platform/classes/choice_controls.h"

// Ends with IDOK if the user wants to check now. The interval is stored when it is selected, while
// the day is noted only by OnOK and OnLater.
class CUpdateReminderDialog : public CDialog {
public:
    explicit CUpdateReminderDialog(HWND owner);

private:
    const MessageMap& GetMessageMap() const override;
    bool OnInitDialog() override;
    void OnOK() override;
    void OnIntervalChanged();
    void OnSettings();
    void OnLater();

    CHyperLink settings;
    CComboBox interval;
};

class CUpdateCheckDialog : public CDialog {
public:
    explicit CUpdateCheckDialog(HWND owner);

private:
    const MessageMap& GetMessageMap() const override;
    bool OnInitDialog() override;
    void OnDestroy();
    void OnChecked();
    void show(const std::string& result, const std::string& details);

    CHyperLink page;
    // Shared with the thread's callback, so it remains valid if the dialog is destroyed first.
    // Read it only when `check` is over.
    std::shared_ptr<UpdateAnswer> answer = std::make_shared<UpdateAnswer>();
    // Empty if no address is set, and given away in OnDestroy.
    std::unique_ptr<CGetWebFileThread> check;
};

// Reads the stored settings at each call, so a check uses the latest ones.
WebWay LoadUpdateWay();

class CUpdateSettingsDialog : public CDialog {
public:
    explicit CUpdateSettingsDialog(HWND owner);

private:
    const MessageMap& GetMessageMap() const override;
    bool OnInitDialog() override;
    void OnOK() override;
    void OnWayChanged();
};
