// Questions that come up while many pictures are converted.
#pragma once

#include <optional>

#include "photo_browser/filters/target_names.h"
#include "platform/base/result.h"
#include "platform/classes/dialog.h"

// Asks what to do after a file couldn't be written. DoModal() returns Retry, Skip, or IDCANCEL to stop the run.
class CConvertPromptDialog : public CDialog {
public:
    enum Choice { Retry = 4, Skip = 5 };
    CConvertPromptDialog(HWND owner, std::string path, std::optional<Error> reason);

private:
    const MessageMap& GetMessageMap() const override;
    bool OnInitDialog() override;
    void OnRetry() { EndDialog(*this, Retry); }
    void OnSkip() { EndDialog(*this, Skip); }

    const std::string path;
    const std::optional<Error> reason;
};

// Asks what to do if the target file exists.
class CConvertNameDialog : public CDialog {
public:
    CConvertNameDialog(HWND owner, std::string path, std::string proposedName);
    // 0: replace the file; 1: use the proposed name. The default is 1, so that pressing Enter never costs a file.
    int choice = 1;
    ExistingFiles following = ExistingFiles::Ask;

private:
    bool OnInitDialog() override;
    void DoDataExchange(CDataExchange& data) override;

    const std::string path, proposedName;
};

// Asks what to do if the file's format can't hold all colours of the changed picture.
class CConvertChoiceDialog : public CDialog {
public:
    CConvertChoiceDialog(HWND owner, std::string text);
    int choice = 0; // 0: reduce the colours, 1: choose another format
    bool remembers = false;

private:
    bool OnInitDialog() override;
    void DoDataExchange(CDataExchange& data) override;

    const std::string text; // "": the text of the dialog template
};
