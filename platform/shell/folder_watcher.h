// The thread that watches all folders of the process. It runs as long as there are watches.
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
    void tell(); // call with FolderWatcher::lock held

    const std::string folder;
    const UINT changes;
    Event changed{Event::manualReset};
    std::shared_ptr<FolderWatcher> watcher;
    const ThreadId opener = GetCurrentThreadId();
    // These are protected by FolderWatcher::lock.
    bool isTold = false;
    bool isBeingWritten = false;       // by a program that may go on for long
    int own = -1;                      // the kernel's number (watch descriptor) of the folder
    std::map<std::string, int> inside; // those of its sub-folders, by name
};

class FolderWatcher {
public:
    static std::shared_ptr<FolderWatcher> instance();
    FolderWatcher();
    ~FolderWatcher();

    Result<void> add(FolderWatch::State& watch);
    void remove(FolderWatch::State& watch);
    void rearm(FolderWatch::State& watch); // also watches the folder again if it was deleted and exists again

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
    int changes = -1, wakeUp = -1; // file descriptors
    bool ending = false;
    uint64_t writingSince = 0; // in ticks; 0 = no file is being written
    std::multimap<int, Listener> listeners;
    std::vector<FolderWatch::State*> uncovered; // their sub-folders aren't watched yet
    FolderWatch::State* covering = nullptr;     // coverSubFolders() is reading its sub-folders
    std::thread thread;
};
