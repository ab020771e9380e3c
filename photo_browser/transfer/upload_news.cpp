#include "photo_browser/transfer/upload_news.h"

#include <utility>

#include "platform/base/text.h"
#include "platform/windows/window.h"

template <typename Change>
void UploadNews::tell(Change change) {
    const std::lock_guard guard(lock);
    change();
    if (!std::exchange(isTold, true)) PostMessage(window, message);
}

UploadNews::News UploadNews::Take() {
    const std::lock_guard guard(lock);
    isTold = false;
    News taken = std::move(news);
    news = {.percent = taken.percent};
    return taken;
}

void UploadNews::ShowLine(const std::string& line) {
    tell([&] { news.lines += (news.lines.empty() ? "" : "\n") + displayText(line); });
}

void UploadNews::ShowProgress(int percent) {
    tell([&] { news.percent = percent; });
}

void UploadNews::ShowSkipped() {
    tell([&] { ++news.skipped; });
}

void UploadNews::ShowFirstDone() {
    tell([&] {
        ++news.done;
        news.percent = 0;
    });
}

UploadAnswer UploadNews::Ask(UploadQuestion question, const std::string& file) {
    tell([&] {
        news.askedFile = file;
        news.question = question;
    });
    // Milliseconds; checks regularly whether the upload was cancelled, since the window may not exist any more.
    constexpr int lookEvery = 50;
    while (!answered.wait(lookEvery))
        if (stop.stop_requested()) return UploadAnswer::Stop;
    return answer;
}

void UploadNews::Answer(UploadAnswer given) {
    answer = given;
    answered.set();
}
