// Copying, moving and deleting whole trees. Links are handled as themselves, nothing is overwritten unasked, and a
// folder never goes into itself.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "platform/base/result.h"
#include "platform/base/types.h"
#include "platform/shell/trash.h"

#pragma GCC visibility push(default)

// ---- with questions and progress in windows -----------------------------------------------------------------------

enum FileFunction : UINT { FO_MOVE = 1, FO_COPY = 2, FO_DELETE = 3, FO_RENAME = 4 };
enum FileOperationFlag : UINT {
    FOF_MULTIDESTFILES = 1,    // a target for each source; else pTo names one folder
    FOF_SILENT = 4,            // no progress window
    FOF_RENAMEONCOLLISION = 8, // a taken name gets a number
    FOF_NOCONFIRMATION = 0x10, // no questions: what would need one is not done
    FOF_ALLOWUNDO = 0x40,      // deleted files go to the trash
    FOF_NOERRORUI = 0x400
};
struct MovedFile { // or folder, with all that is in it; of a copy the original stays
    std::string from, to;
};
struct SHFILEOPSTRUCT {
    HWND hwnd = nullptr;
    UINT wFunc = FO_COPY;
    std::vector<std::string> pFrom, pTo; // renaming and FOF_MULTIDESTFILES: the new paths
    UINT fFlags = 0;
    bool fAnyOperationsAborted = false;   // the user stopped it or left something out
    std::vector<TrashedFile> trashed;     // for restoreFromTrash()
    std::vector<MovedFile> brought;       // copied, moved or renamed
    std::vector<TrashedFile> wereThrown;  // sources that lay in the trash, as their notes told before
    std::vector<std::string> spokenNotes; // the caller deletes them afterwards, and the question tells of them
};
// Returns when all is done: 0, or the first failure's code. Other windows keep painting meanwhile. Main thread, except
// when nothing is shown or asked.
int SHFileOperation(SHFILEOPSTRUCT* operation);

// ---- without windows ------------------------------------------------------------------------------------------------

enum class FileTask { copy, move, remove, trash };

struct FileProgress {
    size_t files = 0, allFiles = 0; // folders and links count as well
    uint64_t bytes = 0, allBytes = 0;
    std::string current;
    bool hasArrived = false; // the current file has been copied, and its original is to go
};

enum class Collision {
    replace, // of two folders: put the one into the other
    keepBoth,
    skip,
    stop
};
struct CollisionAnswer {
    Collision what = Collision::skip;
    bool forAll = false;
};

enum class Failure { retry, skip, stop };

// Asked on the thread that runs the operation. What is not set: go on, leave out what collides, go on after failures.
struct FileOperationClient {
    std::function<bool(const FileProgress&)> progress; // false stops; also often during a large file
    std::function<CollisionAnswer(const std::string& source, const std::string& target)> collision;
    std::function<Failure(const Error& error)> failed;
};

struct FileFailure {
    std::string file;
    Error error;
    bool hasArrived = false; // only its original couldn't go
};

struct FileOperationResult {
    bool stopped = false;              // by the client
    size_t skipped = 0;                // left out because their name was taken
    std::optional<Error> firstError;   // everything else was done all the same
    std::vector<FileFailure> failures; // what was left out for an error, also inside folders
    std::vector<MovedFile> brought;    // the given sources that have arrived
    std::vector<TrashedFile> trashed;
    std::vector<TrashedFile> wereThrown; // sources in the trash, as their notes told before
    bool complete() const { return !stopped && !skipped && !firstError; }
};

struct FileOperation {
    FileTask task = FileTask::copy;
    std::vector<std::string> sources;
    std::vector<std::string> targets; // full paths, one for each source; none for remove and trash
};
FileOperationResult runFileOperation(const FileOperation& operation, const FileOperationClient& client = {});
std::vector<std::string> targetsInFolder(const std::vector<std::string>& sources, const std::string& folder);

// Whether the target only writes the file's own name in other letters. Volumes that ignore case find the file there, so
// it seems to be taken.
bool isOtherSpelling(const std::string& file, const std::string& target);
// Whether two files that are still to be written would be one.
bool areOneTarget(const std::string& one, const std::string& other);

// "photo.jpg" becomes "photo (1).jpg" where that name is free.
std::string freeNameBeside(const std::string& path);

#pragma GCC visibility pop
