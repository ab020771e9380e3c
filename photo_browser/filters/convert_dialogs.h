// What is asked while many pictures are converted.
#pragma once

#include <optional>

#include "photo_browser/filters/target_names.h"
#include "platform/base/result.h"
#include "platform/classes/dialog.h"

// After a file couldn't be written. DoModal() also gives IDCANCEL: nothing more is to be done.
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

// Where a file is to be written there is one already.
class CConvertNameDialog : public CDialog {
public:
    CConvertNameDialog(HWND owner, std::string path, std::string proposedName);
    int choice = 1; // 0: the file is replaced, else the new one gets the proposed name: Enter alone costs no file
    ExistingFiles following = ExistingFiles::Ask;

private:
    bool OnInitDialog() override;
    void DoDataExchange(CDataExchange& data) override;

    const std::string path, proposedName;
};

// A file's format has fewer colours than the picture has now.
class CConvertChoiceDialog : public CDialog {
public:
    CConvertChoiceDialog(HWND owner, std::string text);
    int choice = 0; // 0: with fewer colours, 1: in another format
    bool remembers = false;

private:
    bool OnInitDialog() override;
    void DoDataExchange(CDataExchange& data) override;

    const std::string text; // "": the template's own
};
