// Passes progress and questions from an upload's thread to its window. The window receives a message and then fetches
// them with Take().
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
        std::string lines; // new lines for the log
        int done = 0;      // number of entries completed since the last call of Take()
        int percent = 0;   // progress of the next entry
        int skipped = 0;
        std::string askedFile; // not empty: the upload asks about this file and waits for Answer()
        UploadQuestion question = UploadQuestion::NotSent;
    };
    News Take();
    void Answer(UploadAnswer given);

    // Called on the upload's thread.
    void SetStop(std::stop_token token) { stop = std::move(token); }
    void ShowLine(const std::string& line) override;
    void ShowProgress(int percent) override;
    void ShowSkipped() override;
    void ShowFirstDone() override;
    UploadAnswer Ask(UploadQuestion question, const std::string& file) override;

private:
    template <typename Change>
    void tell(Change change);

    const HWND window;
    const UINT message;
    std::stop_token stop;
    std::mutex lock;
    News news;
    bool isTold = false; // the message was posted and not handled yet
    UploadAnswer answer = UploadAnswer::Stop;
    Event answered;
};
