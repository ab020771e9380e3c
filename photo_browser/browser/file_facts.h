// What columns tell that stands only inside of the files. A thread reads it, so that scrolling never waits for a disk.
#pragma once

#include <functional>
#include <memory>

#include "browser_core/events.h"
#include "photo_browser/base/shot_texts.h"

struct FileFacts {
    int width = 0, height = 0, bitsPerPixel = 0; // 0: no picture, or nobody asked
    int64_t memory = 0;                          // bytes of the opened picture
    ShotTexts shot;
};

struct FileQuestion {
    KpxItem item = nullptr;
    std::string path;
    bool size = false, shot = false; // what is wanted
};

class CFileFactsReader {
public:
    // The answers come on the main thread.
    using Answer = std::function<void(const FileQuestion& question, const FileFacts& facts)>;
    explicit CFileFactsReader(Answer answer);
    CFileFactsReader(const CFileFactsReader&) = delete;

    void Ask(FileQuestion question); // the newest is answered first: the user is looking at it
    void Forget();                   // whatever has not been answered

private:
    class Question;
    std::shared_ptr<Answer> answer; // another one when the questions so far are forgotten
};
