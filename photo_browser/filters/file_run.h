// Work on many files, on all cores, with a progress window over the dialog that started it. Files that are done leave
// the dialog's strip; where the work stops, the rest stays. Questions come one at a time and in the files' order.
#pragma once

#include <functional>
#include <memory>
#include <string>

#include "interface/file_strip.h"
#include "photo_browser/base/publish_progress_wnd.h"
#include "photo_browser/filters/save_back.h"
#include "platform/base/file_stamp.h"
#include "platform/base/work_queue.h"

enum class FileAnswer {
    Go,
    Done,  // there is nothing to do
    Leave, // the file stays as it is, and in the list
    Stop
};

// What the user has agreed to: on any thread, and again after a failure. The image is the changed one.
struct FileSaving {
    std::string target;
    AtTarget atTarget = AtTarget::Itself;
    std::function<bool(HIMAGE image)> run; // false: KxlTakeRefusal() may tell why
    // Another program has taken the name that was free: it is to be decided on anew.
    bool IsTakenBy(const std::optional<Error>& refusal) const;
};

class FileWork {
public:
    using IsTaken = std::function<bool(const std::string& path)>; // there is a file, or one is being written

    virtual ~FileWork() = default;
    // Of each file first, on any thread: from its picture to the changed one. Empty: its content isn't touched.
    virtual std::function<OwnedImage(HIMAGE picture)> MakeChange(const std::string& path) = 0;
    // Once more where the name was taken meanwhile, or the file was written.
    virtual FileAnswer Decide(HWND owner, const std::string& path, HIMAGE changed, const IsTaken& isTaken,
                              FileSaving& saving) = 0;
};

class FileRun {
public:
    FileRun(HWND dialog, CFileStrip& strip, FileWork& work);
    ~FileRun();
    void Run(const std::string& caption, UINT statusText);
    const std::string& GetBadFile() const { return badFile; } // could not be read or changed, which has ended the run

private:
    struct File;
    void begin();
    void change(File& file);
    void advance();
    bool decide(File& file);
    void save(File& file);
    void askAgain(File& file);
    void finish(const File& file);
    void stop();
    bool canBegin() const;
    bool isSaving(const std::string& target) const;
    bool isPromised(const std::string& target) const; // also before it is written

    const HWND dialog;
    CFileStrip& strip;
    FileWork& work;
    std::vector<std::string> paths;
    size_t next = 0;
    int done = 0;
    UINT statusText = 0;
    std::vector<std::unique_ptr<File>> open; // begun, in their order
    std::string badFile;
    bool hasNews = false, isStopped = false;
    CPublishProgressWnd progress;
    const size_t places;
    WorkQueue queue;
};
