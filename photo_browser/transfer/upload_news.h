// What an upload has to tell its window, and what it asks. The upload puts it in on its own thread, and the window
// takes it out when it gets the message.
#pragma once

#include <mutex>

#include "photo_browser/transfer/ftp_upload.h"
#include "platform/base/events.h"

class UploadNews : public UploadWatcher {
public:
    UploadNews(HWND window, UINT message)
        : window(window)
        , message(message) {}

    struct News {
        std::string lines; // for the log
        int done = 0;      // entries, from the first on
        int percent = 0;   // of the one behind them
        int skipped = 0;
        std::string question; // about this file; it waits for Answer()
    };
    News Take();
    void Answer(UploadAnswer given);

    // On the upload's thread.
    void SetStop(std::stop_token token) { stop = std::move(token); }
    void ShowLine(const std::string& line) override;
    void ShowProgress(int percent) override;
    void ShowSkipped() override;
    void ShowFirstDone() override;
    UploadAnswer AskAbout(const std::string& path) override;

private:
    template <typename Change>
    void tell(Change change);

    const HWND window;
    const UINT message;
    std::stop_token stop;
    std::mutex lock;
    News news;
    bool isTold = false; // the message is on its way
    UploadAnswer answer = UploadAnswer::Stop;
    Event answered;
};
