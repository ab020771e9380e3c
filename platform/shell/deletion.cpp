#include "platform/shell/deletion.h"

#include <cerrno>

#include "platform/base/file_attributes.h"
#include "platform/base/path.h"
#include "platform/shell/fixed_places.h"
#include "platform/shell/folder_tree.h"

namespace {
// Refuses mounted folders, and also snapshots and other parts of a disk with their own device number.
Result<void> mayEmpty(const std::string& folder) {
    const bool isOneVolume = path::sameVolume(folder, path::parent(folder));
    return isOneVolume ? mayTakeApart(folder) : systemError("delete the volume", folder, EXDEV);
}

bool deleteItem(OperationRun& run, const std::string& item);

bool deleteContents(OperationRun& run, const std::string& folder) {
    std::vector<std::string> names;
    bool isEmpty = run.attempt([&]() -> Result<void> {
        if (const auto may = mayEmpty(folder); !may) return may;
        auto found = namesIn(folder);
        if (!found) return found.error();
        names = std::move(*found);
        return {};
    });
    for (const std::string& name : names)
        isEmpty &= !run.stopped() && deleteItem(run, path::join(folder, name));
    return isEmpty;
}

bool deleteItem(OperationRun& run, const std::string& item) {
    if (!run.begin(item)) return false;
    auto status = fileStatus(item);
    if (!status) return true; // another program has deleted it
    bool isFolder = S_ISDIR(status->st_mode);
    if (isFolder && !deleteContents(run, item)) return false; // the reason was reported already
    if (isFolder && !run.begin(item)) return false; // failures from here on are reported for the folder itself
    bool done = run.attempt([&] { return isFolder ? removeFolder(item) : deleteFile(item); });
    run.finishOne();
    return done;
}
} // namespace

bool deleteTree(OperationRun& run, const std::string& top) {
    if (!run.begin(top)) return false;
    const bool mayGo = run.attempt([&]() -> Result<void> {
        const auto status = fileStatus(top);
        return status ? mayLeave(top) : status.error();
    });
    return mayGo && deleteItem(run, top);
}
