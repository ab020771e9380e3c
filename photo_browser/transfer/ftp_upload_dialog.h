// Sends files and folders to a file server, with a log, a bar and the list of what is still to be sent.
#pragma once

#include <memory>

#include "interface/number_edit.h"
#include "photo_browser/transfer/ftp_proxy_settings_dialog.h"
#include "photo_browser/transfer/remembered_passwords.h"
#include "photo_browser/transfer/upload_news.h"
#include "platform/base/latest_request.h"
#include "platform/classes/basic_controls.h"
#include "platform/classes/choice_controls.h"

class CFtpUploadDialog : public CDialog {
public:
    // Content: whether the folders' content is sent even when the user hasn't said so before.
    CFtpUploadDialog(HWND owner, std::vector<std::string> paths, std::string baseFolder, FolderContent content,
                     FollowedLinks links = {});
    bool IsComplete() const { return isComplete; } // everything is on the server

private:
    const MessageMap& GetMessageMap() const override;
    bool OnInitDialog() override;
    void OnServerLeft() { splitServer(); }
    void OnContentChanged();
    void OnConnection();
    void OnUpload();
    void OnNews();

    void loadPasswords();
    // An address with a user or folder goes into their fields. False: it is one for other programs.
    bool splitServer();
    void showEntries(std::vector<FtpUploadEntry> found);
    void showSummary();
    void enableFields(bool on);
    FtpLogonRequest saveFields();
    void ask(const std::string& path);
    void finish(int problem); // 0: everything is sent
    void log(const std::string& lines);

    const std::vector<std::string> paths;
    const std::string baseFolder;
    const FolderContent content;
    const FollowedLinks links;
    FtpWay way = LoadFtpWay();

    std::vector<FtpUploadEntry> entries;
    size_t sent = 0, skipped = 0; // of them; what was skipped counts as sent too
    uint64_t sentBytes = 0, allBytes = 0;
    bool isComplete = false;

    CNumberEdit port;
    CListBox list;
    CProgressCtrl progress;
    CEdit logField;
    CPasswordField password;
    std::shared_ptr<UploadNews> news; // of the upload that runs
    LatestRequest passwords, collecting, upload;
};
