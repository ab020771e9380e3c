#include "platform/shell/fixed_places.h"

#include <cerrno>

#include "platform/base/file_attributes.h"
#include "platform/base/path.h"
#include "platform/base/text.h"
#include "platform/shell/folder_tree.h"
#include "platform/shell/special_folders.h"
#include "platform/shell/trash.h"

namespace {
// True if `folder` contains `place`, also if links lead there: both the folders with the links and those with their
// targets count.
bool isOnTheWay(const struct stat& folder, std::string place) {
    while (!liesInside(place, folder)) {
        if (path::isRoot(place)) return false;
        place = path::parent(place);
    }
    return true;
}

bool holdsWhatIsNeeded(const struct stat& folder) {
    return isOnTheWay(folder, homeFolder()) || isOnTheWay(folder, SHGetSpecialFolderPath(CSIDL_BITBUCKET));
}

bool isTrashOfDisk(const std::string& folder) {
    const std::string disk = diskOfTrash(folder);
    return !disk.empty() && folder == trashOfDisk(disk);
}
} // namespace

Result<void> mayLeave(const std::string& path) {
    const std::string folder = path::normalized(path);
    const auto status = fileStatus(folder);
    if (!status || !S_ISDIR(status->st_mode)) return {}; // links can be deleted, since their targets remain
    const bool hasToStay = holdsWhatIsNeeded(*status) || isMountPoint(folder) || isTrashOfDisk(folder);
    return hasToStay ? systemError("take away", folder, EBUSY) : Result<void>();
}

Result<void> mayTakeApart(const std::string& folder) {
    if (isMountPoint(folder)) return Error{EXDEV, "Something else is mounted at " + displayText(folder)};
    return path::sameFile(folder, homeFolder()) ? systemError("empty", folder, EBUSY) : Result<void>();
}
