// A complete upload, from the login to the last file. It blocks the calling thread.
#pragma once

#include <string>
#include <vector>

#include "photo_browser/transfer/ftp_client.h"
#include "photo_browser/transfer/upload_list.h"

struct UploadOrder {
    FtpLogonRequest logon;
    std::string folder; // on the server; created if necessary, including its parents
    std::vector<FtpUploadEntry> entries;
    FollowedLinks links; // for folders that couldn't be read before the upload
};

enum class UploadAnswer { Stop, Retry, Skip };

class UploadWatcher : public CFTPClient::Callback { // called on the upload's thread
public:
    // The file couldn't be read, or the server has refused it.
    virtual UploadAnswer AskAbout(const std::string& path) = 0;
    virtual void ShowSkipped() = 0; // the current entry wasn't sent
    virtual void ShowFirstDone() = 0;
};

// Throws a CFTPClient::CFTPErrorException if it ends before all entries were sent or skipped.
void RunFtpUpload(UploadOrder order, UploadWatcher& watcher, const Patience& patience = {});
