// Uploads files and folders to an FTP server. It shows a log, the progress and the remaining files.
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
    // content: With selects the option to send the content of folders; otherwise the last choice is used.
    CFtpUploadDialog(HWND owner, std::vector<std::string> paths, std::string baseFolder, FolderContent content,
                     FollowedLinks links = {});
    bool IsComplete() const { return isComplete; } // everything was uploaded, and nothing skipped

private:
    const MessageMap& GetMessageMap() const override;
    bool OnInitDialog() override;
    void OnServerLeft() { splitServer(); }
    void OnContentChanged();
    void OnConnection();
    void OnUpload();
    void OnNews();

    void loadPasswords();
    // If the server field contains a whole address, moves its parts to the other fields. Returns false if the address
    // has another protocol.
    bool splitServer();
    void showEntries(std::vector<FtpUploadEntry> found);
    void showSummary();
    void enableFields(bool on);
    FtpLogonRequest saveFields();
    UploadAnswer askAboutUnsent(const std::string& path);
    UploadAnswer askAboutReplacing(const std::string& remoteName);
    void finish(int problem); // problem: 0 if everything was sent or skipped
    void log(const std::string& lines);

    const std::vector<std::string> paths;
    const std::string baseFolder;
    const FolderContent content;
    const FollowedLinks links;
    FtpWay way = LoadFtpWay();

    std::vector<FtpUploadEntry> entries;
    size_t sent = 0, skipped = 0; // numbers of entries; `sent` includes the skipped ones
    uint64_t sentBytes = 0, allBytes = 0;
    bool isComplete = false;

    CNumberEdit port;
    CListBox list;
    CProgressCtrl progress;
    CEdit logField;
    CPasswordField password;
    std::shared_ptr<UploadNews> news; // of the current upload
    std::shared_ptr<UploadTarget> target;
    std::string targetAddress;
    LatestRequest passwords, collecting, upload;
};
