// Fetches one file from the web after the other, on a thread of its own. Its owner looks now and then how far it is.
#pragma once

#include <functional>
#include <mutex>

#include "photo_browser/base/worker_threads.h"
#include "photo_browser/transfer/url.h"
#include "platform/base/file.h"
#include "platform/base/web_client.h"

// A name and a password go only where the user meant them to: to the server of that address, and to the domain that he
// has chosen.
struct WebLogin {
    std::string user, password, address;
};

struct WebFile {
    std::string url;         // behind all redirects, without a login
    std::string contentType; // in small letters
    std::string path;
};

struct WebFileOrder {
    std::string url;
    std::string accept;                        // kinds of files, as "text/*, image/gif": others aren't fetched
    uint64_t minimumSize = 0, maximumSize = 0; // of all but pages; 0: any
    std::string domain;                        // where redirects may lead; "": anywhere
    WebRequest::Way way = WebRequest::AsSystem;
    std::string proxy;
    WebLogin login;
    std::string userAgent;
    // On the thread, when the file is complete. It is deleted afterwards: move it to keep it. An error counts as one of
    // the download.
    std::function<Result<void>(const WebFile& file)> use;
    std::function<void()> ended; // on the thread
};

class CGetWebFileThread : public CThread {
public:
    enum Status { // also the ids of texts
        Closing = 2059,
        Connecting,
        Finished,
        Starting,
        Receiving = 2064,
        Idle,
        Failed = 2067
    };
    struct State {
        Status status = Idle;
        std::string url, error;
        bool isUnwanted = false; // it failed only by its kind, size or domain
        bool isOver() const { return status == Finished || status == Failed; }
    };

    ~CGetWebFileThread() override;
    bool Start(WebFileOrder wanted); // false: the last one isn't over yet
    void Cancel() { RequestStop(); }
    bool HasNewStatus() const;
    bool IsOver() const;
    State GetStatus();
    void Reset(); // after one that is over

private:
    struct Attempt;
    int Run() override;
    void OnStopRequested() override;
    void fetch();
    void tell(Status status); // throws when the thread is to stop
    void show(Status status, const std::string& error = {}, bool isUnwanted = false);

    WebFileOrder order;
    std::stop_source stop;
    std::unique_ptr<WebClient> client;
    std::string folder; // for the file that is on its way

    mutable std::mutex lock;
    State state;
    bool isNew = true;
};

// For windows that close: they don't wait until it has stopped, the program does so at its end. Null is fine.
void LeaveThread(std::unique_ptr<CThread> thread);
