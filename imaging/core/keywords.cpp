/*
 * Maps handles to keyword sets for the whole process. Each function looks up its set under a mutex
 * and then works on it without one, holding a shared pointer so that deleting the handle meanwhile
 * doesn't destroy the set. Positions are the keys of an ordered map, which makes stepping through
 * a set a search for the next higher key.
 */
#include "imaging/core/keywords.h"

#include <algorithm>
#include <map>
#include <memory>
#include <mutex>
#include <string>
#include <utility>

#include "imaging/core/errors.h"
#include "platform/base/text.h"

namespace {
class KeywordSet {
public:
    // Numbered in the order of insertion; numbers are never reused.
    using Keywords = std::map<unsigned long, std::string>;

    // The map is ordered by number, not by text, so this compares one entry after the other.
    Keywords::const_iterator find(std::string_view keyword) const {
        return std::find_if(keywords.begin(), keywords.end(),
                            [&](const auto& entry) { return equalNoCase(entry.second, keyword); });
    }
    // A keyword that differs only in case from a stored one is ignored, and the first spelling and
    // number stay. Counting starts at 1, which keeps 0 free for "none".
    void add(std::string_view keyword) {
        if (find(keyword) == keywords.end()) keywords.emplace(++last, keyword);
    }

    Keywords keywords;

private:
    // Clearing the set leaves this as it is: after three keywords and a clear, the next one gets
    // 4.
    unsigned long last = 0;
};

// Protects the map of sets, not the keywords in them.
std::mutex setsLock;
std::map<int, std::shared_ptr<KeywordSet>> sets;

std::shared_ptr<KeywordSet> setOf(int handle) {
    std::lock_guard guard(setsLock);
    const auto found = sets.find(handle);
    return found == sets.end() ? nullptr : found->second;
}

// Returns 0 if there is no such set or the keyword is empty.
template <typename Work>
auto withKeyword(int handle, const char* keyword, Work work) {
    // The return type is spelled out because the 0 below is an int, while `work` may return
    // unsigned long.
    return kxlExported([&]() -> decltype(work(std::declval<KeywordSet&>())) {
        const auto set = setOf(handle);
        if (!set || !keyword || !*keyword) return 0;
        return work(*set);
    });
}
} // namespace

int KblCreateKeywordSet() {
    return kxlExported([] {
        std::lock_guard guard(setsLock);
        // Only the highest handle counts: with 1, 2 and 3, deleting 2 makes the next one 4, but
        // deleting 3 makes it 3 again.
        const int handle = sets.empty() ? 1 : sets.rbegin()->first + 1;
        sets.emplace(handle, std::make_shared<KeywordSet>());
        return handle;
    });
}

int KblDeleteKeywordSet(int& set) {
    return kxlExported([&] {
        std::lock_guard guard(setsLock);
        // Clears the caller's handle even if no such set exists; the result is then 0.
        return int(sets.erase(std::exchange(set, 0)));
    });
}

int KblAddKeyword(int set, const char* keyword) {
    return withKeyword(set, keyword, [&](KeywordSet& all) {
        all.add(keyword);
        return 1;
    });
}

int KblRemoveKeyword(int set, const char* keyword) {
    return withKeyword(set, keyword, [&](KeywordSet& all) {
        const auto found = all.find(keyword);
        if (found == all.keywords.end()) return 0;
        all.keywords.erase(found);
        return 1;
    });
}

unsigned long KblGetKeywordPos(int set, const char* keyword) {
    return withKeyword(set, keyword, [&](KeywordSet& all) {
        const auto found = all.find(keyword);
        return found == all.keywords.end() ? 0ul : found->first;
    });
}

int KblClearKeywordSet(int set) {
    const auto all = setOf(set);
    if (all) all->keywords.clear();
    return all ? 1 : 0;
}

unsigned long KblGetKeywordCount(int set) {
    const auto all = setOf(set);
    return all ? all->keywords.size() : 0;
}

unsigned long KblGetFirstKeywordPos(int set) {
    const auto all = setOf(set);
    return all && !all->keywords.empty() ? all->keywords.begin()->first : 0;
}

unsigned long KblGetNextKeywordPos(int set, unsigned long position) {
    const auto all = setOf(set);
    if (!all || position == 0) return 0;
    // Also works if the keyword at `position` was removed: with 1 and 3 left, 2 leads to 3.
    const auto next = all->keywords.upper_bound(position);
    return next == all->keywords.end() ? 0 : next->first;
}

const char* KblGetKeywordAtPos(int set, unsigned long position) {
    const auto all = setOf(set);
    if (!all) return nullptr;
    const auto found = all->keywords.find(position);
    // Adding other keywords doesn't move this text, since map entries stay where they are.
    return found == all->keywords.end() ? nullptr : found->second.c_str();
}
