/*
 * Carries out copying, moving, deleting and restoring for a list of files. runFileOperation()
 * leads one OperationRun through all steps, which knows the client and collects the result. Copies
 * and moves are gathered first and given to Transfer together; deletions happen one by one, and
 * restoring has its own branch. The notes of sources in the trash are read before anything moves,
 * because updateNotes() needs them afterwards.
 */
#include "platform/shell/file_operation.h"

#include <algorithm>
#include <map>

#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/base/text.h"
#include "platform/objects/shell_link.h"
#include "platform/shell/deletion.h"
#include "platform/shell/fixed_places.h"
#include "platform/shell/folder_tree.h"
#include "platform/shell/operation_run.h"
#include "platform/shell/transfer.h"
#include "platform/shell/trash.h"

namespace {
void throwAway(OperationRun& run, const std::string& source) {
    if (!run.begin(source)) return;
    run.attempt([&]() -> Result<void> {
        // Checked within the attempt, so that a refusal is treated like any other error.
        if (const auto may = mayLeave(source); !may) return may;
        auto thrown = moveToTrash(source);
        if (!thrown) return thrown.error();
        run.result.trashed.push_back(*thrown);
        return {};
    });
    run.finishOne();
}

// Asks the client only before each file, so that none returns without its companions.
void putBack(OperationRun& run, ThrownNames& names, const std::string& stored) {
    if (!run.begin(stored)) return;
    const auto restore = [&](const TrashedFile& thrown) {
        run.progress.current = thrown.original;
        const auto back = restoreFromTrash(thrown);
        if (!back) run.fail(back.error());
        return bool(back);
    };
    const auto thrown = findInTrash(stored);
    // These must be found first: the picture in the trash tells which sound belongs to it.
    const auto sideFiles = thrown ? names.sideFiles(*thrown) : std::vector<TrashedFile>();
    // Companions follow only if the file itself has returned. If one of them fails, the others are
    // still tried.
    if (thrown && restore(*thrown)) std::ranges::for_each(sideFiles, restore);
    run.finishOne();
}

std::vector<TrashedFile> thrownAway(const std::vector<std::string>& sources) {
    std::vector<TrashedFile> thrown;
    for (const std::string& source : sources)
        if (const auto found = isInTrash(source) ? findInTrash(path::normalized(source)) : std::nullopt)
            thrown.push_back(*found);
    return thrown;
}

// Renames or deletes the notes of files that were moved within the trash or out of it.
void updateNotes(const FileOperationResult& result) {
    for (const TrashedFile& file : result.wereThrown) {
        // It is still there, after a copy or a failure, and needs its note.
        if (fileStatus(file.stored)) continue;
        const auto now = std::ranges::find(result.brought, file.stored, &MovedFile::from);
        // A file renamed within the trash takes its note along. In all other cases the file has
        // left, and the note would list something that is gone.
        if (now != result.brought.end() && liesInTrash(now->to))
            keepNote(file, now->to);
        else
            (void)deleteFile(file.note);
    }
}
} // namespace

std::vector<std::string> targetsInFolder(const std::vector<std::string>& sources, const std::string& folder) {
    std::vector<std::string> targets;
    for (const std::string& source : sources) {
        const std::string path = path::normalized(source);
        const auto thrown = liesInTrash(path) ? findInTrash(path) : std::nullopt; // it may have another name there
        targets.push_back(path::join(folder, path::fileName(thrown ? thrown->original : path)));
    }
    return targets;
}

FileOperationResult runFileOperation(const FileOperation& operation, const FileOperationClient& client) {
    OperationRun run(client);
    const bool brings = operation.task == FileTask::copy || operation.task == FileTask::move;
    // Refused before any file is touched.
    if (brings && operation.targets.size() != operation.sources.size()) {
        run.result.firstError = Error{EINVAL, "Each file needs a place to go to"};
        return run.result;
    }
    if (operation.task == FileTask::putBack) {
        ThrownNames names;
        // By their original paths, so that a folder comes before files that were deleted from it earlier. These would
        // make a new folder, and take its name.
        std::multimap<std::string, std::string> places;
        for (const std::string& source : operation.sources) {
            const auto thrown = findInTrash(source);
            // The map sorts by path: "/a/trip" comes before "/a/trip/c.jpg". Two deleted files may
            // have had the same path, hence a multimap. Sources without a note are sorted by their
            // path in the trash.
            places.emplace(thrown ? thrown->original : source, source);
        }
        for (const auto& [original, source] : places)
            putBack(run, names, source);
        return std::move(run.result);
    }
    if (operation.task == FileTask::copy || operation.task == FileTask::remove)
        for (const std::string& source : operation.sources)
            run.count(source);
    // Must happen before the loop, which may already delete the files.
    run.result.wereThrown = thrownAway(operation.sources);
    std::vector<FileWay> ways;
    for (size_t i = 0; i < operation.sources.size(); ++i) {
        const std::string source = path::normalized(operation.sources[i]);
        if (brings)
            ways.push_back({source, path::normalized(operation.targets[i])});
        else if (operation.task == FileTask::trash)
            throwAway(run, source);
        else
            deleteTree(run, source);
    }
    // For the other tasks, the list is empty here.
    Transfer(run, operation.task == FileTask::move).bring(ways);
    updateNotes(run.result);
    return std::move(run.result);
}

// Tries " (1)", " (2)" and so on until the name is free with its own and all other extensions. If
// "a (1).cr2" exists, "a.jpg" with ".cr2" becomes "a (2).jpg".
std::string freeNameBeside(const std::string& path, const std::vector<std::string>& otherExtensions) {
    struct stat status;
    // Looks at links themselves, so a broken link also counts as a taken name.
    if (lstat(path.c_str(), &status) != 0) return path;
    // File names may have 255 bytes. The number's text takes 10 bytes and its final zero one,
    // which leaves 244 for the name with its extension.
    constexpr size_t longestName = 255 - sizeof " (1000000)";
    const std::string folder = path::parent(path), name = path::fileName(path);
    // The dot in a folder's name isn't an extension: "Trip 2.5" becomes "Trip 2.5 (1)".
    std::string extension = S_ISDIR(status.st_mode) ? "" : path::extension(name);
    // Links keep the visible extension as well.
    if (isLinkFile(name)) extension.insert(0, path::extension(path::baseName(name)));
    // The minimum keeps the unsigned subtraction from wrapping around.
    const size_t room = longestName - std::min(longestName, extension.size());
    const std::string base(cutText(std::string_view(name).substr(0, name.size() - extension.size()), room));
    for (int number = 1;; ++number) {
        const std::string other = path::join(folder, base + " (" + std::to_string(number) + ")");
        const auto isFree = [&](const std::string& each) { return lstat((other + each).c_str(), &status) != 0; };
        if (isFree(extension) && std::ranges::all_of(otherExtensions, isFree)) return other + extension;
    }
}
