// SHFileOperation(): converts the flags to a FileOperation, and shows windows if they allow that.
#include <algorithm>
#include <cerrno>
#include <set>

#include "platform/base/path.h"
#include "platform/base/thread.h"
#include "platform/shell/file_operation.h"
#include "platform/shell/operation_window.h"
#include "platform/windows/dialogs/dialog.h"

namespace {
constexpr UINT quiet = FOF_SILENT | FOF_NOCONFIRMATION | FOF_NOERRORUI;

// True if files in one of the folders can't be moved to a trash, for example on a disk whose top folder isn't writable.
bool lacksTrash(const std::vector<std::string>& files) {
    std::set<std::string> folders;
    return std::ranges::any_of(files, [&](const std::string& file) {
        return folders.insert(path::parent(file)).second && !hasTrashFor(file);
    });
}

FileOperation taskOf(const SHFILEOPSTRUCT& call) {
    FileOperation operation{FileTask::copy, call.pFrom, {}};
    if (call.wFunc == FO_DELETE) {
        operation.task = call.fFlags & FOF_ALLOWUNDO ? FileTask::trash : FileTask::remove;
        return operation;
    }
    if (call.wFunc != FO_COPY) operation.task = FileTask::move;
    const bool hasPaths = call.wFunc == FO_RENAME || call.fFlags & FOF_MULTIDESTFILES;
    operation.targets = hasPaths || call.pTo.size() != 1 ? call.pTo : targetsInFolder(call.pFrom, call.pTo[0]);
    return operation;
}

FileOperationClient silentClient(UINT flags) {
    FileOperationClient client;
    if (flags & FOF_RENAMEONCOLLISION)
        client.collision = [](auto&, auto&) { return CollisionAnswer{Collision::keepBoth}; };
    return client;
}
} // namespace

int SHFileOperation(SHFILEOPSTRUCT* call) {
    if (!call || call->pFrom.empty()) return EINVAL;
    const bool isDeletion = call->wFunc == FO_DELETE, asks = !(call->fFlags & FOF_NOCONFIRMATION);
    const bool isThrown = isDeletion && std::ranges::all_of(call->pFrom, isInTrash);
    // Files are deleted for good only if the question says so, and not by the Enter key, which many press without
    // reading: their disk may lack a trash, or Shift may still be held from selecting when Delete is pressed.
    const bool isFinal =
        isDeletion && !isThrown && asks && (!(call->fFlags & FOF_ALLOWUNDO) || lacksTrash(call->pFrom));
    if (isThrown || isFinal) call->fFlags &= ~UINT(FOF_ALLOWUNDO);
    const FileOperation operation = taskOf(*call);
    call->trashed.clear();
    call->brought.clear();
    call->moved.clear();
    call->wereThrown.clear();
    const int defaultButton = isFinal || !call->warning.empty() ? IDCANCEL : IDOK;
    call->fAnyOperationsAborted = isDeletion && asks && !confirmDeletion(*call, operation, defaultButton);
    call->wasCancelled = call->fAnyOperationsAborted;
    if (call->wasCancelled) return 0;

    const bool needsWindows = (call->fFlags & quiet) != quiet;
    auto result = needsWindows ? OperationWindow(call->hwnd, operation, call->fFlags).run()
                               : runFileOperation(operation, silentClient(call->fFlags));
    call->trashed = std::move(result.trashed);
    call->brought = std::move(result.brought);
    call->moved = std::move(result.moved);
    call->wereThrown = std::move(result.wereThrown);
    call->wasCancelled = result.stopped;
    call->fAnyOperationsAborted = result.stopped || (asks && result.skipped);
    if (result.firstError) return result.firstError->code;
    return result.skipped && !asks ? EEXIST : 0;
}
