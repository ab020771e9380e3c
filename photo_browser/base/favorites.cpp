#include "photo_browser/base/favorites.h"

#include <fmt/format.h>

#include "photo_browser/base/settings.h"
#include "photo_browser/base/shared_lists.h"
#include "platform/base/path.h"
#include "platform/base/settings_store.h"

namespace {
constexpr const char* section = "Favorites";
constexpr int mostEntries = 10'000; // limits the time for reading a list with a damaged count

std::string entrySection(size_t index) { return fmt::format("{}\\{}", section, index); }

using Favorites = std::vector<Favorite>;

Favorites& lastStored() { // the list that this program has last read or written
    static Favorites favorites;
    return favorites;
}

Favorites readStored() {
    Favorites favorites;
    const int count = SettingsReadInt(section, "count", 0, 0, mostEntries);
    for (int i = 0; i < count; ++i)
        favorites.push_back(
            {SettingsReadString(entrySection(size_t(i)), "name"), SettingsReadPath(entrySection(size_t(i)), "path")});
    return favorites;
}

void show(const Favorites& favorites) {
    CFavoritesList& list = CFavoritesList::shared();
    list.RemoveAll();
    for (const Favorite& each : favorites)
        list.append(each);
}
} // namespace

CFavoritesList& CFavoritesList::shared() {
    static CFavoritesList list;
    return list;
}

CFavoritesList::Node* CFavoritesList::at(size_t index) const {
    Node* node = GetFirst();
    while (node && index-- > 0)
        node = GetNext(node);
    return node;
}

void CFavoritesList::Move(size_t from, size_t to) {
    Node* node = at(from);
    if (!node || from == to) return;
    const Favorite moved = node->item;
    remove(node);
    InsertAt(at(to), false, moved);
}

void LoadFavorites() {
    lastStored() = readStored();
    show(lastStored());
}

void SaveFavorites() {
    SettingsStore::Batch together(SettingsStore::shared());
    Favorites own;
    CFavoritesList::shared().forEach([&](const Favorite& each) { own.push_back(each); });
    const Favorites all = WithChangesOfOthers(own, lastStored(), readStored());
    if (all != own) show(all);
    SettingsWriteInt(section, "count", int(all.size()));
    size_t index = 0;
    for (const Favorite& each : all) {
        const std::string entry = entrySection(index++);
        SettingsWriteString(entry, "name", each.name);
        // Another user's home may only be missing or closed for now, so its path isn't replaced by the one read for it.
        if (SettingsReadPath(entry, "path") != each.path) SettingsWriteString(entry, "path", each.path);
    }
    // Otherwise the next merge would take new entries for ones that others have removed.
    if (together.end()) lastStored() = all;
}

void FollowInFavorites(const MovedFiles& moved) {
    bool anyMoved = false;
    CFavoritesList::shared().forEach([&](Favorite& each) {
        const auto now = moved.find(each.path);
        if (now) each.path = *now;
        anyMoved |= now.has_value();
    });
    if (anyMoved) SaveFavorites();
}

std::string ProposeFavoriteName(const std::string& path) {
    const std::string name = path::fileName(path);
    return name.empty() ? path : name;
}
