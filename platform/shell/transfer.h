// Copies and moves trees. Within a volume, they are moved by renaming.
#pragma once

#include <dirent.h>

#include <map>
#include <memory>
#include <optional>
#include <set>

#include "platform/shell/copy_file.h"
#include "platform/shell/new_places.h"
#include "platform/shell/operation_run.h"

class Transfer {
public:
    Transfer(OperationRun& run, bool moves)
        : run(run)
        , moves(moves)
        , places(run, moves) {}
    void bring(std::span<const FileWay> ways);

private:
    struct Item {
        std::string source;
        struct stat status;
        std::string target;
        bool replaces = false;  // the user has agreed to replace the target
        bool isRenamed = false; // moved by renaming, including its contents, or was there already
        bool hasLeft = false;   // renamed, so that the old path doesn't exist any more
        bool moves = false;     // false for copies
        bool isFolder() const { return S_ISDIR(status.st_mode); }
    };
    struct Disk {           // that copies go to
        std::string folder; // of the first copy, kept open: a disk that is taken out and put in again gets a new number
        std::unique_ptr<DIR, int (*)(DIR*)> opened{nullptr, closedir};
        std::string copy; // the last one
        // False behind FUSE, since syncfs() doesn't reach programs, such as those for encrypted folders.
        bool syncsAsWhole = true;
        bool isStillThere() const;
    };
    Result<void> sync() const;
    bool awaitDisk();
    bool bringAll(std::span<const FileWay> ways, bool isTop);
    bool bringItem(const FileWay& way, bool isTop);
    bool takeCopy(const FileWay& way, PreparedCopy& copy, bool isTop);
    struct Original {
        std::string path, copy;
        struct stat status;
    };
    enum class Identity { other, same, spelling, secondName };
    static Identity identityOf(const Item& item);
    bool findPlace(Item& item);
    Disk& diskOf(const std::string& copy);
    void remember(const std::string& path);
    bool bringContents(const Item& item);
    Result<void> put(Item& item);
    static Result<void> rename(const Item& item);
    static Result<void> respell(const Item& item);
    Result<void> copyOver(const Item& item);
    Result<void> copyTo(const Item& item, const std::string& target);
    Result<void> copyFileTo(const Item& item, const std::string& target);
    void removeMoved();
    Result<void> remove(const Original& original) const;
    void settle(const Item& item, const std::string& wanted, bool isTop);

    OperationRun& run;
    const bool moves;
    NewPlaces places;
    std::span<const FileWay> left; // for moves: the given files that haven't arrived yet
    bool needsSync = false;      // copies must be on their disk before the originals are deleted, or the window closes
    std::map<dev_t, Disk> disks; // by their number
    Disk* lastDisk = nullptr;    // that of the last copy, which went to `lastFolder`
    std::string lastFolder;
    struct stat topFolder = {}; // the new folder that is being filled, to avoid copying it into itself
    std::vector<char> buffer;
    std::vector<Original> moved; // the originals of copied files, with the contents of folders first
};
