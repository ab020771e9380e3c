/*
 * Turns places of the namespace into sorted lists of items with their properties.
 * openShellFolder() checks that a place can be reached and read, then EnumObjects() collects the
 * names in it, drops those that can't be wanted or would block, and has makeItems() look up the
 * rest on several threads. Volumes, the computer and the trash are added one by one, as they are
 * no entries of a directory. Sorting and CompareIDs() share orderKey(), which keeps both orders
 * the same.
 */
#include "platform/shell/shell_folder.h"

#include <algorithm>
#include <cerrno>
#include <optional>

#include "platform/base/file_attributes.h"
#include "platform/base/folder_entries.h"
#include "platform/base/parallel.h"
#include "platform/base/path.h"
#include "platform/base/text.h"
#include "platform/objects/component.h"
#include "platform/shell/shell_items.h"
#include "platform/shell/special_folders.h"
#include "platform/shell/trash.h"
#include "platform/shell/volumes.h"

namespace {
// The kind comes first, so names, volumes and the other kinds form groups, whatever their texts
// are.
std::string orderKey(ItemId element) { return char(element.kind) + naturalKey(element.text); }

// Makes each key once instead of at every comparison. The index leads back to the item and decides
// between equal keys, so they keep their order.
void sortItems(std::vector<ShellItem>& items) {
    std::vector<std::pair<std::string, size_t>> order;
    order.reserve(items.size());
    for (const ShellItem& item : items)
        order.emplace_back(orderKey(item.id.elements()[0]), order.size());
    std::sort(order.begin(), order.end());
    std::vector<ShellItem> sorted;
    sorted.reserve(items.size());
    for (const auto& [key, index] : order)
        sorted.push_back(std::move(items[index]));
    items = std::move(sorted);
}

bool isWanted(const ShellItem& item, UINT flags) {
    if (item.attributes & FILE_ATTRIBUTE_HIDDEN && !(flags & SHCONTF_INCLUDEHIDDEN)) return false;
    return flags & (item.isFolder ? SHCONTF_FOLDERS : SHCONTF_NONFOLDERS);
}

class ShellFolder : public Component<IShellFolder> {
public:
    // The path is made from this->list, since the parameter has been moved from by then. This
    // needs `list` to be declared before `folder`.
    explicit ShellFolder(ItemIdList list)
        : list(std::move(list))
        , folder(SHGetPathFromIDList(this->list)) {}

    const ItemIdList& place() const override { return list; }
    const std::string& path() const override { return folder; }

    Result<std::vector<ShellItem>> EnumObjects(UINT flags, const ServerList& listed) override {
        std::vector<ShellItem> items;
        auto add = [&](ItemId element) {
            auto item = makeShellItem(folder, element);
            // An error means that the item was deleted meanwhile.
            if (item && isWanted(*item, flags)) items.push_back(std::move(*item));
        };
        std::vector<std::string> names;
        // If only folders are wanted, ordinary files are skipped, which is most of a picture folder.
        const auto mayBeWanted = [&](const char* name, AskedKind kind) {
            // A link is kept because its own kind doesn't tell whether it leads to a folder.
            // Entries that the server has listed are kept too, and everything that isn't known to
            // be an ordinary file.
            return flags & SHCONTF_NONFOLDERS || isLinkFile(name) || listed.contains(path::join(folder, name)) ||
                   kind != EntryKind::File;
        };
        // Only the computer has an empty path. `names` stays empty for it, so the volumes added
        // here aren't overwritten by makeItems() below.
        if (folder.empty()) {
            for (const Volume& volume : mountedVolumes())
                add({ItemKind::Volume, volume.path});
        } else if (auto read = forEachEntry(folder,
                                            [&](const char* name, AskedKind kind) {
                                                if (mayBeWanted(name, kind)) names.emplace_back(name);
                                            });
                   !read) {
            return read.error();
        }
        // Has to happen before makeItems(), which would wait for these disks when it asks for
        // properties.
        if (const std::vector<std::string> silent = silentMounts(); !silent.empty())
            std::erase_if(names,
                          [&](const std::string& name) { return leadsBelowAny(path::join(folder, name), silent); });
        if (!names.empty()) items = makeItems(names, flags, listed);
        // Must come after makeItems(), whose result replaces the whole list.
        if (list.isDesktop()) {
            add({ItemKind::Computer, {}});
            if (hasTrash()) add({ItemKind::Trash, {}});
        }
        if (list == ItemIdList({ItemKind::Trash, {}}))
            for (const std::string& disk : disksWithTrash())
                add({ItemKind::Volume, disk});
        sortItems(items);
        return items;
    }

    Result<ShellItem> GetItem(const ItemIdList& child) override {
        auto elements = child.elements();
        if (elements.size() != 1) return systemError("find", folder, EINVAL);
        return makeShellItem(folder, elements[0]);
    }

    int CompareIDs(const ItemIdList& a, const ItemIdList& b) override {
        auto left = a.elements(), right = b.elements();
        // The first different element decides. If one list is the beginning of the other, the
        // shorter comes first, so a folder stands before what it contains.
        for (size_t i = 0; i < std::min(left.size(), right.size()); ++i)
            if (int order = orderKey(left[i]).compare(orderKey(right[i]))) return order;
        return int(left.size()) - int(right.size());
    }

private:
    // On several threads, because most of the time is spent waiting for the disk.
    std::vector<ShellItem> makeItems(const std::vector<std::string>& names, UINT flags,
                                     const ServerList& listed) const {
        constexpr size_t worthThread = 200;
        // Each thread fills only the places of its own range, so no lock is needed. Names without
        // a wanted item leave their place empty.
        std::vector<std::optional<ShellItem>> found(names.size());
        inParallel(int(names.size()), threadsFor(names.size(), worthThread), [&](int from, int to) {
            for (size_t i = size_t(from); i < size_t(to); ++i)
                if (auto item = makeShellItem(folder, {ItemKind::Name, names[i]}, listed);
                    item && isWanted(*item, flags))
                    found[i] = std::move(*item); // an error means that the item was deleted meanwhile
        });
        std::vector<ShellItem> items;
        items.reserve(found.size());
        for (auto& item : found)
            if (item) items.push_back(std::move(*item));
        return items;
    }

    ItemIdList list;
    std::string folder;
};
} // namespace

Result<Holder<IShellFolder>> openShellFolder(const ItemIdList& place) {
    auto folder = Holder<ShellFolder>::take(new ShellFolder(place));
    bool isComputer = place == *SHGetSpecialFolderLocation(CSIDL_DRIVES);
    // Asked before folderExists(), which could wait for a disk that doesn't answer.
    if (isOutOfReach(folder->path())) return systemError("open the folder", folder->path(), ETIMEDOUT);
    // The computer is exempt, as it has no path that could exist. For a path that is a file, the
    // error says that it is no folder.
    if (!isComputer && !folderExists(folder->path()))
        return systemError("open the folder", folder->path(), fileExists(folder->path()) ? ENOTDIR : ENOENT);
    return Holder<IShellFolder>(folder.get());
}

Result<ShellItem> shellItem(const ItemIdList& place) { return shellItem(place, {}); }

Result<ShellItem> shellItem(const ItemIdList& place, const ServerList& listed) {
    // The desktop is the root of the namespace, so it has no last element to look up in a parent.
    if (place.isDesktop()) return desktopItem();
    return makeShellItem(SHGetPathFromIDList(place.parent()), place.last().elements()[0], listed);
}
