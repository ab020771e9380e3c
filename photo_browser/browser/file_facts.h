// Reads data from inside of files for the columns of the item list. A thread does this, so that scrolling never waits
// for a disk.
#pragma once

#include <functional>
#include <memory>

#include "browser_core/events.h"
#include "photo_browser/base/shot_texts.h"

struct FileFacts {
    int width = 0, height = 0, bitsPerPixel = 0; // 0 if the file isn't a picture or the size wasn't requested
    int64_t memory = 0;                          // memory of the opened picture in bytes
    ShotTexts shot;
};

struct FileQuestion {
    KpxItem item = nullptr;
    std::string path;
    bool size = false, shot = false; // which data to read
};

class CFileFactsReader {
public:
    // Called on the main thread with the result.
    using Answer = std::function<void(const FileQuestion& question, const FileFacts& facts)>;
    explicit CFileFactsReader(Answer answer);
    CFileFactsReader(const CFileFactsReader&) = delete;

    void Ask(FileQuestion question); // the newest request is handled first, since the user sees that file
    void Forget();                   // drops the results of all pending requests

private:
    class Question;
    std::shared_ptr<Answer> answer; // replaced by Forget(), so that pending requests lose their receiver
};
