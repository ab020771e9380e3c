// Lists that several running programs keep in the same settings: who writes one must not undo what others did.
#pragma once

#include <algorithm>
#include <vector>

// The own list, with what others have added and removed since it was read or written last.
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
