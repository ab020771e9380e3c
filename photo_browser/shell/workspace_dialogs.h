// Dialogs to name a new workspace and to choose an existing one.
#pragma once

#include "platform/classes/dialog.h"

class CWorkspaceNameDialog : public CDialog {
public:
    CWorkspaceNameDialog(HWND owner, std::string proposed);
    std::string name;

private:
    bool OnInitDialog() override;
    void OnOK() override;
};

class CWorkspaceChooseDialog : public CDialog {
public:
    explicit CWorkspaceChooseDialog(HWND owner);
    int chosen = -1;

private:
    bool OnInitDialog() override;
    void OnOK() override;
};
