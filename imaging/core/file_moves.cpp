#include "imaging/core/file_moves.h"

#include <cerrno>

#include "imaging/core/refusals.h"
#include "platform/base/file.h"
#include "platform/base/other_writers.h"
#include "platform/base/path.h"
#include "platform/shell/file_operation.h"

namespace {
// Folders are never merged.
Result<void> replaceBy(FileTask task, const std::string& from, const std::string& to) {
    const auto replace = [](const std::string& source, const std::string&) {
        return CollisionAnswer{folderExists(source) ? Collision::skip : Collision::replace};
    };
    const FileOperationResult result =
        runFileOperation({.task = task, .sources = {from}, .targets = {to}}, {.collision = replace});
    if (result.firstError) return *result.firstError;
    return result.complete() ? Result<void>() : Error{EISDIR, to + " is a folder"};
}
} // namespace

int KMoveFile(const char* from, const char* to, int) {
    return kxlExported([&] { return from && to && isDone(replaceBy(FileTask::move, from, to)) ? 1 : 0; });
}

Brought KxlBringFile(const std::string& from, const std::string& to, Existing existing) {
    const bool isFree = existing == Existing::keep;
    Result<void> done = isFree ? moveFile(from, to) : replaceBy(FileTask::move, from, to);
    if (done) return Brought::Moved;
    // A copy of a file that is still being written may be incomplete, and one in the same folder would double the file.
    const bool isTaken = isFree && done.error().code == EEXIST;
    if (!isTaken && !isAboutOtherWriters(done.error()) && !path::sameFile(path::parent(from), path::parent(to))) {
        done = isFree ? copyFile(from, to) : replaceBy(FileTask::copy, from, to);
        const bool isCopied = bool(done);
        if (isCopied) done = syncVolumeOf(to);       // users who read that it was copied may delete the original
        if (isCopied && !done) (void)deleteFile(to); // a broken copy would be in the way of the next try
    }
    return isDone(done) ? Brought::Copied : Brought::No;
}

int KblTransferFileTime(const char* from, const char* to) {
    return kxlExported([&] {
        if (!from || !to) return 0;
        const Result<FileInfo> source = fileInfo(from), target = fileInfo(to);
        return source && target && !target->isFolder() && setFileTimes(to, source->written, target->accessed) ? 1 : 0;
    });
}
