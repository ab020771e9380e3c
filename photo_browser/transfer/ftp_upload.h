// A complete upload, from the login to the last file. It blocks the calling thread.
#pragma once

#include <memory>
#include <set>
#include <string>
#include <vector>

#include "photo_browser/transfer/ftp_client.h"
#include "photo_browser/transfer/upload_list.h"

// What uploads to the same folder of a server have in common, if the next one continues where the last one has failed.
struct UploadTarget {
    std::set<std::string> begun; // the remote names of files that were sent, at least partly
    bool mayReplace = false;     // the user allows that other files are replaced
};

struct UploadOrder {
    FtpLogonRequest logon;
    std::string folder; // on the server; created if necessary, including its parents
    std::vector<FtpUploadEntry> entries;
    FollowedLinks links; // for folders that couldn't be read before the upload
    std::shared_ptr<UploadTarget> target = std::make_shared<UploadTarget>();
};

enum class UploadQuestion {
    NotSent,    // the file couldn't be read, or the server has refused it
    MayReplace, // a file with this remote name exists; the answer is valid for the whole upload
};
enum class UploadAnswer { Stop, Retry, Skip, Replace };

class UploadWatcher : public CFTPClient::Callback { // called on the upload's thread
public:
    virtual UploadAnswer Ask(UploadQuestion question, const std::string& file) = 0;
    virtual void ShowSkipped() = 0; // the current entry wasn't sent
    virtual void ShowFirstDone() = 0;
};

// Throws a CFTPClient::CFTPErrorException if it ends before all entries were sent or skipped.
void RunFtpUpload(UploadOrder order, UploadWatcher& watcher, const Patience& patience = {});
