#include "photo_browser/editor/edited_folder.h"

#include "photo_browser/base/application.h"
#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/classes/wait_cursor.h"
#include "platform/shell/volumes.h"

namespace {
std::string pathOf(KpxFolder folder, KpxItem item) {
    KpxItemInfo info;
    return item && KpxFolderGetItemInfo(folder, item, &info, KpxSkipIcons) ? info.targetPath : "";
}

// The file may have been opened by the path of a link or by that of its target.
bool isAt(KpxFolder folder, KpxItem item, const std::string& file) {
    KpxItemInfo info;
    return item && KpxFolderGetItemInfo(folder, item, &info, KpxSkipIcons) &&
           (info.path == file || info.targetPath == file);
}

KpxItem itemAt(KpxFolder folder, const std::string& file) {
    if (file.empty()) return nullptr;
    KpxItem item = nullptr;
    do
        item = KpxFolderGetNextItem(folder, item);
    while (item && !isAt(folder, item, file));
    return item;
}

// The browser's list can also contain folders, sounds and films.
KpxItem pictureBeside(KpxFolder folder, KpxItem item, KpxItem (*step)(KpxFolder, KpxItem)) {
    const auto isPicture = [&] {
        const int type = KpxFolderGetImageType(folder, item);
        return type != KpxNoImage && type != KpxAudio && type != KpxVideo;
    };
    do
        item = step(folder, item);
    while (item && !isPicture());
    return item;
}

// An album whose pictures are on a slow disk. Its links are at hand, but reading it asks for each picture.
bool isSlowAlbum(KpxFolder folder) {
    KpxItemInfo info;
    return KpxFolderIsAlbum(folder, nullptr) && KpxFolderGetItemInfo(folder, nullptr, &info, KpxSkipIcons) &&
           isFar(info.path, true);
}
} // namespace

void EditedFolder::Open(const std::string& file, KpxFolder shown) {
    Close();
    if (file.empty()) return;
    folder = shown ? KpxFolderDuplicate(shown, true)
                   : KpxFolderOpenFromPath(GetApplicationState().cache, path::parent(file).c_str());
    if (!folder) return;
    constexpr int byName = KpxSortNatural;
    if (!shown) KpxFolderSetSortOrder(folder, &byName, 1);
    KpxFolderAdvise(folder, nullptr);
    KpxFolderSetChangeScanning(folder, KpxScanOff);
    // KpxVirtualItems: without this class, the folder isn't watched for new files.
    constexpr int wanted = KpxBitmapFiles | KpxDrawingFiles | KpxFlicFiles | KpxVirtualItems;
    KpxFolderSetFilter(folder, KpxFolderGetFilter(folder) & wanted);
    if (shown) noteNeighbours(shown, itemAt(shown, file), file);
}

void EditedFolder::noteNeighbours(KpxFolder list, KpxItem item, const std::string& file) {
    if (!item || file == noted) return;
    noted = file;
    before = pathOf(list, pictureBeside(list, item, KpxFolderGetPrevItem));
    behind = pathOf(list, pictureBeside(list, item, KpxFolderGetNextItem));
}

void EditedFolder::Close() {
    if (folder) KpxFolderClose(std::exchange(folder, nullptr), false);
    last = nullptr;
    noted = before = behind = "";
    isRead = false;
}

void EditedFolder::read() {
    if (!folder || isRead) return;
    const CWaitCursor wait;
    KpxFolderSetChangeScanning(folder, KpxScanRescan);
    // The items of the browser are kept if reading them again would take long. Changes then come in the background.
    const bool isKnown = KpxFolderGetItemCount(folder) > 0 && isSlowAlbum(folder);
    isRead = isKnown || KpxFolderRescan(folder); // false if the disk isn't available yet
}

bool EditedFolder::IsEmpty() {
    read();
    return isRead && !KpxFolderGetNextItem(folder, nullptr);
}

KpxItem EditedFolder::locate(const std::string& file) {
    if (file.empty()) return nullptr;
    if (isAt(folder, last, file)) return last;
    last = itemAt(folder, file);
    noteNeighbours(folder, last, file);
    return last;
}

void EditedFolder::ForgetNeighbours() {
    noted.clear();
    last = nullptr;
}

KpxItem EditedFolder::neighbour(PictureStep step, KpxItem start) const {
    const bool isForward = step == PictureStep::First || step == PictureStep::Next;
    return pictureBeside(folder, start, isForward ? KpxFolderGetNextItem : KpxFolderGetPrevItem);
}

// Saved and new files may have sorted the list since the user came to the picture, and others may have deleted it,
// perhaps with the next one. If it is no longer between its neighbours, the user goes on from where it was.
KpxItem EditedFolder::beside(PictureStep step, const std::string& from) {
    const KpxItem start = locate(from), near = start ? neighbour(step, start) : nullptr;
    const bool isForward = step == PictureStep::Next;
    const std::string &next = isForward ? behind : before, &previous = isForward ? before : behind;
    if (isAt(folder, near, next)) return near; // spares the search, since buttons ask all the time
    const KpxItem ahead = itemAt(folder, next), passed = itemAt(folder, previous);
    const auto leadsTo = [&](KpxItem item, KpxItem end) {
        while (item && item != end)
            item = neighbour(step, item);
        return item == end;
    };
    if (start && (!passed || leadsTo(passed, start)) && (!ahead || leadsTo(start, ahead))) return near;
    return ahead ? ahead : neighbour(step, passed);
}

bool EditedFolder::CanStep(PictureStep step, const std::string& from, const std::string& copy) {
    if (!folder || !isRead) return folder;
    const bool isBack = step == PictureStep::First || step == PictureStep::Previous;
    if (IsEmpty()) return !from.empty();                      // the steps may go on in another folder
    if (!copy.empty() && isBack && locate(from)) return true; // back to the original
    const PictureStep way = isBack ? PictureStep::Previous : PictureStep::Next;
    KpxItem item = beside(way, from);
    while (isAt(folder, item, copy))
        item = neighbour(way, item);
    return item;
}

bool EditedFolder::ShowsLinkTo(const std::string& file) {
    read();
    bool isLinked = false;
    for (KpxItem item = itemAt(folder, file); item; item = KpxFolderGetNextItem(folder, item)) {
        KpxItemInfo info;
        if (!KpxFolderGetItemInfo(folder, item, &info, KpxSkipIcons)) continue;
        if (info.path == file) return false;
        isLinked |= info.targetPath == file;
    }
    return isLinked;
}

std::string EditedFolder::Find(PictureStep step, const std::string& from, const std::string& copy) {
    read();
    const bool isNear = step == PictureStep::Next || step == PictureStep::Previous;
    KpxItem item = isNear ? beside(step, from) : neighbour(step, nullptr);
    // Deleted since the folder was read, or a link back to the start.
    const auto isNone = [&](const std::string& path) {
        return isOutOfReach(path) || !fileExists(path) || path == copy || (isNear && path == from);
    };
    while (item && isNone(pathOf(folder, item)))
        item = neighbour(step, item);
    return pathOf(folder, item);
}
