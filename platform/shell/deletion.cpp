#include "platform/shell/deletion.h"

#include <cerrno>

#include "platform/base/file_attributes.h"
#include "platform/base/path.h"
#include "platform/shell/fixed_places.h"
#include "platform/shell/folder_tree.h"

namespace {
bool deleteItem(OperationRun& run, const std::string& item, dev_t volume);

bool deleteContents(OperationRun& run, const std::string& folder, dev_t volume) {
    std::vector<std::string> names;
    bool isEmpty = run.attempt([&]() -> Result<void> {
        auto found = namesIn(folder);
        if (!found) return found.error();
        names = std::move(*found);
        return {};
    });
    for (const std::string& name : names)
        isEmpty &= !run.stopped() && deleteItem(run, path::join(folder, name), volume);
    return isEmpty;
}

bool deleteItem(OperationRun& run, const std::string& item, dev_t volume) {
    if (!run.begin(item)) return false;
    auto status = fileStatus(item);
    if (!status) return true; // somebody else was faster
    bool isFolder = S_ISDIR(status->st_mode);
    if (isFolder && status->st_dev != volume) {
        run.attempt([&] { return systemError("delete the volume", item, EBUSY); });
        return false;
    }
    if (isFolder && !deleteContents(run, item, volume)) return false; // told already, no need to repeat it
    bool done = run.attempt([&] { return isFolder ? removeFolder(item) : deleteFile(item); });
    run.finishOne();
    return done;
}
} // namespace

bool deleteTree(OperationRun& run, const std::string& top) {
    dev_t volume = 0;
    if (!run.begin(top)) return false;
    bool exists = run.attempt([&]() -> Result<void> {
        auto status = fileStatus(top);
        if (!status) return status.error();
        if (const auto may = mayLeave(top); !may) return may;
        volume = status->st_dev;
        bool isVolume = S_ISDIR(status->st_mode) && !path::sameVolume(top, path::parent(top));
        return isVolume ? systemError("delete the volume", top, EBUSY) : Result<void>();
    });
    return exists && deleteItem(run, top, volume);
}
