// The one thread that listens for changes of all watched folders. It lives as long as anybody watches.
#pragma once

#include <map>
#include <mutex>
#include <vector>

#include "platform/base/thread.h"
#include "platform/shell/folder_watch.h"

class FolderWatcher;

struct FolderWatch::State {
    State(std::string folder, UINT changes)
        : folder(std::move(folder))
        , changes(changes) {}
    ~State();
    void tell(); // below the watcher's lock

    const std::string folder;
    const UINT changes;
    Event changed{Event::manualReset};
    std::shared_ptr<FolderWatcher> watcher;
    const ThreadId opener = GetCurrentThreadId();
    // Below the watcher's lock:
    bool isTold = false;
    bool isBeingWritten = false;       // a file in it, which may go on for long
    int own = -1;                      // the kernel's number of the folder
    std::map<std::string, int> inside; // and of its sub-folders
};

class FolderWatcher {
public:
    static std::shared_ptr<FolderWatcher> instance();
    FolderWatcher();
    ~FolderWatcher();

    Result<void> add(FolderWatch::State& watch);
    void remove(FolderWatch::State& watch);
    void rearm(FolderWatch::State& watch); // also looks again for a folder that was gone

private:
    struct Listener {
        FolderWatch::State* watch;
        bool isSubFolder;
    };
    void run();
    void readChanges();
    void tellOfWriting();
    Result<void> start(FolderWatch::State& watch);
    void tell(int folder, uint32_t what, const std::string& name);
    void coverSubFolders();
    void coverSubFolder(FolderWatch::State& watch, const std::string& name);
    void dropSubFolder(FolderWatch::State& watch, const std::string& name);
    int listen(const std::string& folder, Listener listener);
    void stopListening(int folder, FolderWatch::State& watch, bool isSubFolder);
    void wake();

    std::mutex lock;
    int changes = -1, wakeUp = -1; // descriptors
    bool ending = false;
    uint64_t writingSince = 0; // in ticks; 0 = nobody is to be told
    std::multimap<int, Listener> listeners;
    std::vector<FolderWatch::State*> uncovered; // their sub-folders are still to be found
    FolderWatch::State* covering = nullptr;     // its sub-folders are being read
    std::thread thread;
};
