// Changes many files in parallel, with a progress window over the dialog that started it. Finished files are removed
// from the dialog's strip; if the run stops, the remaining ones stay there. Questions are asked one at a time, in the
// order of the files.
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
    Done,  // nothing to do for this file
    Leave, // the file stays unchanged and in the strip
    Stop
};

// How a file will be saved, after all questions are answered.
struct FileSaving {
    std::string target;
    AtTarget atTarget = AtTarget::Itself;
    // Runs on any thread, and again if the user retries; if it returns false, KxlTakeRefusal() may tell why.
    std::function<bool(HIMAGE image)> run;
    // True if the saving failed because another program has created the target meanwhile. Then FileWork::Decide() has
    // to be called again.
    bool IsTakenBy(const std::optional<Error>& refusal) const;
};

class FileWork {
public:
    // Whether the file exists, or will be written by this run.
    using IsTaken = std::function<bool(const std::string& path)>;

    virtual ~FileWork() = default;
    // Called first for each file, on the main thread. Returns the function that changes the picture, to be run on any
    // thread; an empty one if the picture isn't touched.
    virtual std::function<OwnedImage(HIMAGE picture)> MakeChange(const std::string& path) = 0;
    // Asks the questions about a file and fills `saving`. Called again if another program has created the target or
    // changed the file meanwhile.
    virtual FileAnswer Decide(HWND owner, const std::string& path, HIMAGE changed, const IsTaken& isTaken,
                              FileSaving& saving) = 0;
};

class FileRun {
public:
    FileRun(HWND dialog, CFileStrip& strip, FileWork& work);
    ~FileRun();
    void Run(const std::string& caption, UINT statusText);
    // The file that couldn't be read or changed, which has stopped the run.
    const std::string& GetBadFile() const { return badFile; }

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
    bool isPromised(const std::string& target) const; // whether an accepted file was or will be saved there

    const HWND dialog;
    CFileStrip& strip;
    FileWork& work;
    std::vector<std::string> paths;
    size_t next = 0;
    int done = 0;
    UINT statusText = 0;
    std::vector<std::unique_ptr<File>> open; // the files being worked on, in their order
    std::string badFile;
    bool hasNews = false, isStopped = false;
    CPublishProgressWnd progress;
    const size_t places;
    WorkQueue queue;
};
