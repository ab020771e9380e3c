/*
 * Keeps packed previews in a list, the latest used in front, and finds them through a map from
 * path to list position. find() moves a hit to the front, and store() drops entries from the back
 * until both limits hold. One lock guards the list, the map and the byte count, while images are
 * packed and unpacked outside of it.
 */
#include "browser_core/thumbnails/recent_previews.h"

#include "browser_core/thumbnails/preview_block.h"
#include "platform/base/path.h"

RecentPreviews& RecentPreviews::shared() {
    static RecentPreviews previews;
    return previews;
}

HIMAGE RecentPreviews::find(const std::string& path, const FileStamp& stamp) {
    std::shared_ptr<const std::vector<uint8_t>> block;
    {
        std::lock_guard guard(lock);
        const auto found = places.find(path);
        if (found == places.end() || found->second->stamp != stamp) return 0;
        // Moves the node without copying it, so the iterator in the map stays valid.
        entries.splice(entries.begin(), entries, found->second);
        // Sharing the block keeps it alive if another thread removes the entry during unpacking.
        block = found->second->block;
    }
    return imageOfBlock(*block);
}

bool RecentPreviews::contains(const std::string& path) const {
    std::lock_guard guard(lock);
    return places.contains(path);
}

void RecentPreviews::store(const std::string& path, const FileStamp& stamp, HIMAGE image,
                           const std::stop_token& replaced) {
    auto block = std::make_shared<const std::vector<uint8_t>>(plainBlock(image));
    // A preview above 2 MB would push out too many others.
    if (block->empty() || block->size() > mostBytes / 8) return;
    std::lock_guard guard(lock);
    if (replaced.stop_requested()) return;
    if (const auto found = places.find(path); found != places.end()) remove(found->second);
    bytes += block->size();
    entries.push_front({path, stamp, std::move(block)});
    // The key must view the string inside the list, not the caller's.
    places[entries.front().path] = entries.begin();
    while (entries.size() > mostEntries || bytes > mostBytes)
        remove(std::prev(entries.end()));
}

void RecentPreviews::forget(const std::string& path) {
    std::lock_guard guard(lock);
    if (const auto found = places.find(path); found != places.end()) remove(found->second);
}

void RecentPreviews::forgetBelow(std::string_view folder) {
    const std::string start = path::withSeparator(folder);
    std::lock_guard guard(lock);
    for (auto entry = entries.begin(); entry != entries.end();) {
        // Steps on first, because remove() invalidates the iterator.
        const auto current = entry++;
        if (current->path.starts_with(start)) remove(current);
    }
}

void RecentPreviews::clear() {
    std::lock_guard guard(lock);
    places.clear();
    entries.clear();
    bytes = 0;
}

void RecentPreviews::remove(Entries::iterator entry) {
    bytes -= entry->block->size();
    // Goes before the list entry, which owns the text of the key.
    places.erase(entry->path);
    entries.erase(entry);
}
