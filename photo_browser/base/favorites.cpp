#include "photo_browser/base/favorites.h"

#include <fmt/format.h>

#include "photo_browser/base/settings.h"
#include "platform/base/path.h"
#include "platform/base/settings_store.h"

namespace {
constexpr const char* section = "Favorites";
constexpr int mostEntries = 10'000; // a damaged count must not keep the program busy

std::string entrySection(size_t index) { return fmt::format("{}\\{}", section, index); }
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
    CFavoritesList& list = CFavoritesList::shared();
    list.RemoveAll();
    const int count = SettingsReadInt(section, "count", 0, 0, mostEntries);
    for (int i = 0; i < count; ++i)
        list.append(
            {SettingsReadString(entrySection(size_t(i)), "name"), SettingsReadString(entrySection(size_t(i)), "path")});
}

void SaveFavorites() {
    const SettingsStore::Batch together(SettingsStore::shared());
    CFavoritesList& list = CFavoritesList::shared();
    SettingsWriteInt(section, "count", int(list.size()));
    size_t index = 0;
    list.forEach([&](const Favorite& each) {
        const std::string entry = entrySection(index++);
        SettingsWriteString(entry, "name", each.name);
        SettingsWriteString(entry, "path", each.path);
    });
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
