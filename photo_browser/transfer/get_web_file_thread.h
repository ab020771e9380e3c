// Downloads files from the web, one at a time, on its own thread. The owner polls its status.
#pragma once

#include <functional>
#include <mutex>

#include "photo_browser/base/worker_threads.h"
#include "photo_browser/transfer/url.h"
#include "platform/base/file.h"
#include "platform/base/web_client.h"

// The login is sent only to the server of `address` and, if the user has restricted the download to a domain that
// contains this server, to all servers of that domain.
struct WebLogin {
    std::string user, password, address;
};

struct WebFile {
    std::string url;         // after all redirects, without a login
    std::string contentType; // in lower case
    std::string path;
};

struct WebFileOrder {
    std::string url;
    std::string accept;                        // accepted content types, for example "text/*, image/gif"
    uint64_t minimumSize = 0, maximumSize = 0; // for all types except pages; 0: no limit
    std::string domain;                        // redirects out of this domain aren't followed; "" allows all
    WebRequest::Way way = WebRequest::AsSystem;
    std::string proxy;
    WebLogin login;
    std::string userAgent;
    // Called on the thread when the file is complete. The file is deleted afterwards, unless it was moved. If an error
    // is returned, the download counts as failed.
    std::function<Result<void>(const WebFile& file)> use;
    std::function<void()> ended; // called on the thread
};

class CGetWebFileThread : public CThread {
public:
    enum Status { // the values are also ids of texts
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
        bool isUnwanted = false; // the file was rejected because of its type, size or domain
        bool isOver() const { return status == Finished || status == Failed; }
    };

    ~CGetWebFileThread() override;
    bool Start(WebFileOrder wanted); // returns false if the last download hasn't been reset
    void Cancel() { RequestStop(); }
    bool HasNewStatus() const;
    bool IsOver() const;
    State GetStatus();
    void Reset(); // to be called when a download is over, before the next Start()

private:
    struct Attempt;
    int Run() override;
    void OnStopRequested() override;
    void fetch();
    void tell(Status status); // throws if the thread must stop
    void show(Status status, const std::string& error = {}, bool isUnwanted = false);

    WebFileOrder order;
    std::stop_source stop;
    std::unique_ptr<WebClient> client;
    std::string folder; // temporary folder for the current file

    mutable std::mutex lock;
    State state;
    bool isNew = true;
};

// For windows that are being closed: requests the stop without waiting. The application waits for the thread when it
// quits. Null is allowed.
void LeaveThread(std::unique_ptr<CThread> thread);
