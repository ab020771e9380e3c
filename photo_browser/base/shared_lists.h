// Merges lists that several running programs store in the same settings, so that none of them overwrites the changes of
// the others.
#pragma once

#include <algorithm>
#include <vector>

// Returns `own` with the entries that other programs have added and removed: the differences between `last`, which this
// program has last read or written, and `stored`.
template <typename Entry>
std::vector<Entry> WithChangesOfOthers(std::vector<Entry> own, const std::vector<Entry>& last,
                                       const std::vector<Entry>& stored) {
    const auto holds = [](const std::vector<Entry>& list, const Entry& entry) {
        return std::ranges::find(list, entry) != list.end();
    };
    std::erase_if(own, [&](const Entry& entry) { return holds(last, entry) && !holds(stored, entry); });
    for (const Entry& entry : stored)
        if (!holds(last, entry) && !holds(own, entry)) own.push_back(entry);
    return own;
}
