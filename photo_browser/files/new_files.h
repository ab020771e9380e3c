// Files that another program has made for us and that lie in a folder of their own until they get their place.
#pragma once

#include <string>
#include <vector>

#include "photo_browser/base/app_context.h"
#include "platform/classes/dialog.h"

// Where a file is to be written there is one already. DoModal() also gives IDOK: it is replaced, and IDCANCEL: nothing
// more is to be done.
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

// False: some aren't there, because the user didn't want them or because it wasn't possible, which he knows.
bool TakeNewFiles(CAppContext& context, HWND owner, const std::string& folder, const std::vector<std::string>& files);
