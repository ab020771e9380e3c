/*
 * Keeps the entries of a class and its base classes in one list sorted by kind and code, so that
 * find() reaches the first candidate by binary search and later calls continue behind it.
 */
#include "platform/classes/message_map.h"

#include <algorithm>

namespace {
std::pair<int, UINT> keyOf(const MessageEntry& entry) { return {entry.kind, entry.code}; }
} // namespace

void MessageMap::append(const MessageMap& base) {
    entries.insert(entries.end(), base.entries.begin(), base.entries.end());
    // Stable, so that own entries stay before the base's with the same key.
    std::ranges::stable_sort(entries, {}, keyOf);
}

const MessageEntry* MessageMap::find(MessageEntry::Kind kind, UINT code, UINT id, size_t& position) const {
    std::pair<int, UINT> key{kind, code};
    if (position == 0) position = size_t(std::ranges::lower_bound(entries, key, {}, keyOf) - entries.begin());
    while (position < entries.size() && keyOf(entries[position]) == key) {
        const MessageEntry& entry = entries[position++];
        if (id >= entry.firstId && id <= entry.lastId) return &entry;
    }
    return nullptr;
}
