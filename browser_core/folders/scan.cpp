/*
 * Turns the listing of a shell folder into items, decides which of them the filter shows, and adds
 * the sound notes beside pictures. scanFolder() copies the entries with itemData(), runs passes()
 * on several threads, and then collects the results on one thread, in the order of the listing.
 * Types come from the previous scan, from the name or from lookInside(), and findNotes() runs last
 * because it needs them. The type names and the user's setting for extensions are shared by all
 * scans in the process.
 */
#include "browser_core/folders/scan.h"

#include <mutex>
#include <unordered_set>

#include "browser_core/folders.h"
#include "browser_core/folders/albums.h"
#include "browser_core/thumbnails/file_kind.h"
#include "platform/base/parallel.h"
#include "platform/base/path.h"
#include "platform/base/settings_store.h"
#include "platform/objects/shell_link.h"

namespace {
constexpr size_t worthThread = 200; // minimum number of files for each thread

// Stores each name once, since there are few types and many items.
const std::string* kept(const std::string& typeName) {
    static std::mutex lock;
    // Never deleted, so the pointers in the items stay valid until the process ends. Growing the
    // set doesn't move its elements either.
    static auto* names = new std::unordered_set<std::string>;
    std::lock_guard guard(lock);
    return &*names->insert(typeName).first;
}

// "trip.lnk" becomes "trip" whatever the user's setting is, but "a.jpg" becomes "a" only if
// extensions are hidden. A folder "v1.2" keeps its name.
std::string displayNameOf(const ShellItem& item) {
    const bool isFile = !item.path.empty() && (!item.isFolder || item.isLink);
    const bool cuts = isFile && (path::hasExtension(item.path, ".lnk") || (!item.isFolder && hidesExtensions()));
    return cuts && path::extension(item.name) != item.name ? path::baseName(item.name) : item.name;
}

// GIF files are always opened, since animations can't be edited as pictures.
bool isPictureByName(const std::string& path) {
    return !path::hasExtension(path, ".gif") && typeOfName(path) == KpxBitmap;
}

// Sets the type before it asks the filter, which may depend on it. A file counts as known only if
// both its stamp and its link target are unchanged; folders are looked at in every scan.
bool passes(ItemData& data, const ItemFilter& filter, const KnownFiles& known, NewPictures way) {
    const auto found = data.isFolder ? known.end() : known.find(path::fileName(data.path));
    if (found == known.end() || found->second.stamp != data.stamp() || found->second.linkTarget != data.linkTarget) {
        data.isTypeByName = way == NewPictures::Named && !data.isFolder && isPictureByName(data.target());
        data.isTypeByName ? void(data.imageType = KpxBitmap) : lookInside(data);
        return filter.passes(data);
    }
    data.imageType = found->second.imageType;
    // A type found by name stays so even with NewPictures::Opened. To have such a file opened, the
    // caller must leave it out of `known`.
    data.isTypeByName = found->second.isTypeByName;
    // A stored `true` skips the filter, so it must be cleared when the filter may have changed.
    return found->second.passes || filter.passes(data);
}

FileStamp noteBeside(const std::string& picture, const ServerList& server) {
    const bool isListed = server.contains(picture); // with its whole folder
    for (const char* ending : {".wav", ".WAV"}) {
        const std::string sound = path::withExtension(picture, ending);
        // If the server lists the picture, its list is complete for that folder, and a sound that
        // isn't in it needn't be asked for.
        if (isListed && !server.contains(sound)) continue;
        if (const auto note = server.info(sound); note && !note->isFolder()) return {note->size, note->written};
    }
    return {};
}

// Finds the sounds beside pictures. Those in the folder itself are in `listed` already; only links need an access to
// the disk.
void findNotes(std::vector<ItemData>& items, const std::vector<ShellItem>& listed, const ServerList& server) {
    // "/p/a.jpg" and "/p/a.wav" meet under the key "/p/a".
    std::unordered_map<std::string, FileStamp> notes; // by the path without its extension
    for (const ShellItem& item : listed)
        if (path::hasExtension(item.path, ".wav"))
            notes[path::withExtension(item.path, "")] = {item.size, item.written};
    for (ItemData& item : items) {
        if (item.isFolder || item.imageType == KpxNoImage) continue;
        // The note of a shortcut lies beside the picture it points to, not beside the link.
        if (item.isShortcut())
            item.note = noteBeside(item.linkTarget, server);
        else if (const auto found = notes.empty() ? notes.end() : notes.find(path::withExtension(item.path, ""));
                 found != notes.end())
            item.note = found->second;
    }
}
} // namespace

bool hidesExtensions() {
    // Read once, so a change of the setting takes effect only in a new process.
    static const bool hides =
        SettingsStore::shared().number(SettingsRoot::user, "SOFTWARE\\KAVEX\\Folders", "HideFileExt").value_or(0) != 0;
    return hides;
}

ItemData itemData(const ShellItem& item) {
    ItemData data;
    data.id = item.id;
    data.path = item.path;
    if (item.isLink) data.linkTarget = item.target;
    data.setDisplayName(displayNameOf(item));
    data.typeName = kept(item.typeName);
    data.size = item.size;
    data.written = item.written;
    data.accessed = item.accessed;
    data.created = item.created;
    data.icon = int16_t(item.icon);
    data.openIcon = int16_t(item.openIcon);
    data.isFolder = item.isFolder;
    data.hasSubFolders = item.hasSubFolders;
    return data;
}

ItemData fileData(const std::string& path, const FileInfo& info) {
    ItemData data;
    data.path = path;
    FileInfo told = info;
    const bool isLink = info.attributes & FILE_ATTRIBUTE_REPARSE_POINT || path::hasExtension(path, ".lnk");
    // If the link can't be resolved or its target doesn't exist, linkTarget stays empty, and the
    // size and dates are those of the link file itself.
    if (const auto target = isLink ? resolveShellLink(path) : std::nullopt)
        if (const auto found = fileInfo(*target)) {
            data.linkTarget = *target;
            told = *found;
        }
    data.size = told.size;
    data.written = told.written;
    data.accessed = told.accessed;
    data.created = told.created;
    data.isFolder = told.isFolder();
    return data;
}

bool isSystemFile(const FileInfo& info) { return info.attributes & FILE_ATTRIBUTE_SYSTEM && !info.isFolder(); }

void lookInside(ItemData& item) {
    if (item.isFolder)
        item.isAlbum = albumState(item.target()).isAlbum;
    else if (!item.target().empty())
        item.imageType = uint8_t(imageTypeOf(item.target()));
}

ScanResult scanFolder(const ItemIdList& place, const ItemFilter& filter, const KnownFiles& known, NewPictures way,
                      const std::stop_token& stop) {
    ScanResult result;
    const auto folder = openShellFolder(place);
    if (!folder) return result;
    const UINT kinds = (filter.wantsFolders() ? SHCONTF_FOLDERS : 0u) | (filter.wantsFiles() ? SHCONTF_NONFOLDERS : 0u);
    // Nothing has to be listed, but the folder could be opened. With isThere false, its items
    // would be removed as if it were gone.
    if (kinds == 0) {
        result.isThere = true;
        return result;
    }
    const ServerList server((*folder)->path());
    const auto found = (*folder)->EnumObjects(kinds | SHCONTF_INCLUDEHIDDEN, server);
    if (!found) return result;
    result.isThere = true;
    std::vector<ItemData> items;
    items.reserve(found->size());
    for (const ShellItem& item : *found) {
        const std::string name = path::fileName(item.path);
        if (name.starts_with('.')) continue; // hidden files
        // Side files are recognised by name, other system files by their attribute. Folders are
        // kept in both cases.
        const bool isSystemFile = item.attributes & FILE_ATTRIBUTE_SYSTEM || isSideFile(name);
        if (isSystemFile && !item.isFolder) continue;
        items.push_back(itemData(item));
    }
    // Usually opens each new or changed file, to read its first bytes.
    std::vector<uint8_t> isShown(items.size());
    // Each thread writes only its own range. The bytes of `isShown` can be written side by side
    // without a lock, unlike the bits of a vector<bool>. After a request to stop, the remaining
    // entries keep their 0 and are treated as hidden.
    inParallel(int(items.size()), threadsFor(items.size(), worthThread), [&](int from, int to) {
        for (size_t i = size_t(from); i < size_t(to) && !stop.stop_requested(); ++i)
            isShown[i] = passes(items[i], filter, known, way);
    });
    result.items.reserve(items.size());
    // Hidden pictures are stored with `passes` false: the next scan can ask the filter again
    // without opening them.
    for (size_t i = 0; i < items.size(); ++i)
        if (isShown[i])
            result.items.push_back(std::move(items[i]));
        else if (!items[i].isFolder && typeOfName(items[i].target()) == KpxBitmap)
            result.hidden[path::fileName(items[i].path)] = {items[i].stamp(), items[i].imageType, false,
                                                            items[i].linkTarget, items[i].isTypeByName};
    // Only shown items get notes, and only after filtering, so the filter can't depend on them.
    findNotes(result.items, *found, server);
    return result;
}
