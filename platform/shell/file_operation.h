// Copies, moves and deletes whole trees. Links are copied, moved and deleted themselves, never their targets. Nothing
// is overwritten without asking, and a folder can't be copied or moved into itself.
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
    FOF_MULTIDESTFILES = 1,    // pTo has a target for each source; otherwise it has one folder
    FOF_SILENT = 4,            // no progress window
    FOF_RENAMEONCOLLISION = 8, // if a name is taken, a number is added
    FOF_NOCONFIRMATION = 0x10, // no questions; everything that would need one is skipped
    FOF_ALLOWUNDO = 0x40,      // deleted files go to the trash; cleared if they were deleted for good
    FOF_NOERRORUI = 0x400
};
struct MovedFile { // a file, or a folder with its contents; the original of a copy remains
    std::string from, to;
};
struct SHFILEOPSTRUCT {
    HWND hwnd = nullptr;
    UINT wFunc = FO_COPY;
    std::vector<std::string> pFrom, pTo; // with FO_RENAME and FOF_MULTIDESTFILES, pTo has the new paths
    UINT fFlags = 0;
    bool fAnyOperationsAborted = false;    // the user cancelled or skipped something
    bool wasCancelled = false;             // the user cancelled the whole operation
    std::vector<TrashedFile> trashed;      // can be passed to restoreFromTrash()
    std::vector<MovedFile> brought, moved; // as in FileOperationResult
    // Sources that were in the trash, with the data of their notes before the operation.
    std::vector<TrashedFile> wereThrown;
    // Sound files that the caller will delete afterwards; the confirmation mentions them.
    std::vector<std::string> audioNotes;
    std::string warning; // begins the confirmation of a deletion; Enter then cancels it
};
// Returns when the operation has ended: 0, or the code of the first error. Meanwhile, other windows are painted, but
// the owner is disabled. Main thread only, except with FOF_SILENT, FOF_NOCONFIRMATION and FOF_NOERRORUI together.
int SHFileOperation(SHFILEOPSTRUCT* operation);

// ---- without windows ------------------------------------------------------------------------------------------------

enum class FileTask {
    copy,
    move,
    remove,
    trash,
    putBack // out of the trash, with the companions that were deleted with each file; what has no note there stays
};

struct FileProgress {
    size_t files = 0, allFiles = 0; // includes folders and links
    uint64_t bytes = 0, allBytes = 0;
    std::string current;
    bool hasArrived = false; // `current` was copied, and its original is being deleted
};

enum class Collision {
    replace, // for folders: merge them
    keepBoth,
    skip,
    stop
};
struct CollisionAnswer {
    Collision what = Collision::skip;
    bool forAll = false;
};

enum class Failure { retry, skip, stop };

// The functions are called on the thread that runs the operation. Without them, it continues, skips files whose name is
// taken, and goes on after errors.
struct FileOperationClient {
    std::function<bool(const FileProgress&)> progress; // false cancels; also called repeatedly during large files
    std::function<CollisionAnswer(const std::string& source, const std::string& target)> collision;
    std::function<Failure(const Error& error)> failed;
};

struct FileFailure {
    std::string file;
    Error error;
    bool hasArrived = false; // the file was copied, but its original couldn't be deleted
};

struct FileOperationResult {
    bool stopped = false;              // the client cancelled
    size_t skipped = 0;                // files that were skipped because their name was taken
    std::optional<Error> firstError;   // the operation continued after it
    std::vector<FileFailure> failures; // all files that were skipped after an error, also within folders
    std::vector<MovedFile> brought;    // the given sources that were copied or moved, perhaps not completely
    // Files and folders that don't exist under their old path any more, also within the given folders. If only a part
    // of a folder could be moved, it contains that part.
    std::vector<MovedFile> moved;
    std::vector<TrashedFile> trashed;
    // Sources that were in the trash, with the data of their notes before the operation.
    std::vector<TrashedFile> wereThrown;
    bool complete() const { return !stopped && !skipped && !firstError; }
};

struct FileOperation {
    FileTask task = FileTask::copy;
    std::vector<std::string> sources;
    std::vector<std::string> targets; // full paths, one for each source; only for copy and move
};
FileOperationResult runFileOperation(const FileOperation& operation, const FileOperationClient& client = {});
std::vector<std::string> targetsInFolder(const std::vector<std::string>& sources, const std::string& folder);

// Returns "photo (1).jpg" if "photo.jpg" exists, and otherwise the path itself. The number is also free for files with
// the other extensions.
std::string freeNameBeside(const std::string& path, const std::vector<std::string>& otherExtensions = {});

#pragma GCC visibility pop
