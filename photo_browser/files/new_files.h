// Moves files that other programs have provided in a temporary folder to their destination.
#pragma once

#include <string>
#include <vector>

#include "photo_browser/base/app_context.h"
#include "platform/classes/dialog.h"

// Asks whether to replace an existing file. Besides the values of Choice, DoModal() returns IDOK to replace this file,
// and IDCANCEL to stop.
class CFileDropPromptDialog : public CDialog {
public:
    enum Choice { ReplaceAllFiles = 100, SkipThisFile = 101 };
    CFileDropPromptDialog(HWND owner, std::string path);

private:
    const MessageMap& GetMessageMap() const override;
    bool OnInitDialog() override;
    void OnReplaceAll() { EndDialog(*this, ReplaceAllFiles); }
    void OnSkip() { EndDialog(*this, SkipThisFile); }

    const std::string path;
};

// Returns false if any file is missing afterwards: the user has skipped it, or an error occurred, which the user was
// told.
bool TakeNewFiles(CAppContext& context, HWND owner, const std::string& folder, const std::vector<std::string>& files);
