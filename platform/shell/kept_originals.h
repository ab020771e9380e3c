// Waits until all copies are on their disks, and only then deletes the originals of what was moved. Transfer itself
// never deletes an original that it has copied.
#pragma once

#include <dirent.h>
#include <sys/stat.h>

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "platform/shell/operation_run.h"

class NewPlaces;

class KeptOriginals {
public:
    struct Original {
        std::string path, copy;
        struct stat status; // from before it was copied
    };

    explicit KeptOriginals(OperationRun& run)
        : run(run) {}

    // To be called before the first copy on another disk. Without it, finish() doesn't wait, and syncsAsWhole() has
    // each copy synced by itself.
    void requireSync() { isSyncRequired = true; }
    bool needsSync() const { return isSyncRequired; }
    // False if a copy there must be synced by itself.
    bool syncsAsWhole(const std::string& copy) { return isSyncRequired && diskOf(copy).syncsAsWhole; }
    void noteArrived(const std::string& path);

    // For what finish() will delete. A folder comes after its contents, and only if all of them have arrived.
    void add(const Original& original) { originals.push_back(original); }
    void finish(const NewPlaces& places); // texts and sounds stay if their picture does

private:
    struct Disk {           // that copies go to
        std::string folder; // of the first copy, kept open: a disk that is taken out and put in again gets a new number
        std::unique_ptr<DIR, int (*)(DIR*)> opened{nullptr, closedir};
        std::string copy; // the last one
        // False behind FUSE, since syncfs() doesn't reach programs, such as those for encrypted folders.
        bool syncsAsWhole = true;
        bool isStillThere() const;
    };
    Disk& diskOf(const std::string& copy);
    Result<void> sync() const;
    bool awaitDisks();
    void removeAll(const NewPlaces& places);
    Result<void> remove(const Original& original) const;

    OperationRun& run;
    bool isSyncRequired = false;
    std::map<dev_t, Disk> disks; // by their number
    Disk* lastDisk = nullptr;    // that of the last copy, which went to `lastFolder`
    std::string lastFolder;
    std::vector<Original> originals;
};
