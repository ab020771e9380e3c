// One upload, from logging on to the last file. It waits on the calling thread.
#pragma once

#include <string>
#include <vector>

#include "photo_browser/transfer/ftp_client.h"
#include "photo_browser/transfer/upload_list.h"

struct UploadOrder {
    FtpLogonRequest logon;
    std::string folder; // on the server; made with those above it
    std::vector<FtpUploadEntry> entries;
    FollowedLinks links; // in folders that are closed so far
};

enum class UploadAnswer { Stop, Retry, Skip };

class UploadWatcher : public CFTPClient::Callback { // on the upload's thread
public:
    virtual UploadAnswer AskAbout(const std::string& path) = 0; // it couldn't be read, or the server refuses it
    virtual void ShowSkipped() = 0;                             // nothing of it is sent
    virtual void ShowFirstDone() = 0;
};

// Throws a CFTPClient::CFTPErrorException when it ends before everything is sent or skipped.
void RunFtpUpload(UploadOrder order, UploadWatcher& watcher, const Patience& patience = {});
