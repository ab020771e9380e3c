// Copies and moves trees: takes each item through its folders, the user's questions and retries. Nothing is replaced
// unless the user agrees. NewPlaces decides where items go, and KeptOriginals deletes what was copied to be moved.
#pragma once

#include <span>
#include <string>
#include <vector>

#include "platform/shell/copy_file.h"
#include "platform/shell/kept_originals.h"
#include "platform/shell/new_places.h"
#include "platform/shell/operation_run.h"

class Transfer {
public:
    Transfer(OperationRun& run, bool moves)
        : run(run)
        , moves(moves)
        , places(run, moves)
        , originals(run) {}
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
    enum class Identity { other, same, spelling, secondName };

    bool bringAll(std::span<const FileWay> ways, bool isTop);
    bool takeCopy(const FileWay& way, PreparedCopy& copy, bool isTop);
    bool bringItem(const FileWay& way, bool isTop);
    bool bringContents(const Item& item);
    bool putOrAsk(Item& item);
    void noteArrived(const std::string& path);
    void settle(const Item& item, const std::string& wanted, bool isTop);

    // A single item, without questions.
    static Identity identityOf(const Item& item);
    Result<void> put(Item& item);
    static Result<void> rename(const Item& item);
    static Result<void> respell(const Item& item);
    Result<void> copyOver(const Item& item);
    Result<void> copyTo(const Item& item, const std::string& target);
    Result<void> copyFileTo(const Item& item, const std::string& target);

    OperationRun& run;
    const bool moves;
    NewPlaces places;
    KeptOriginals originals;
    std::span<const FileWay> left; // for moves: the given files that haven't arrived yet
    struct stat topFolder = {};    // the new folder that is being filled, to avoid copying it into itself
    std::vector<char> buffer;
};
