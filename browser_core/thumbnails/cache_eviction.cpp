#include "browser_core/thumbnails/cache_eviction.h"

#include <algorithm>

namespace {
struct Candidate {
    uint32_t stamp, offset; // records with equal stamps are removed in the order in which they were stored
    uint32_t slot, length;
    auto operator<=>(const Candidate&) const = default;
};

uint32_t countUsed(const std::vector<uint32_t>& index) {
    return uint32_t(std::ranges::count_if(index, [](uint32_t hash) { return !(hash & freeSlot); }));
}
} // namespace

bool evictOldest(OpenCache& opened, uint32_t slotsWanted) {
    CacheHeader& header = opened.header;
    const int64_t count = int64_t(slotsWanted) + header.used - header.capacity;
    if (count <= 0) return true;
    std::vector<uint32_t> index;
    if (!opened.readIndex(index)) return false;
    std::vector<Candidate> candidates;
    for (uint32_t slot = 0; slot < index.size(); ++slot) {
        if (index[slot] & freeSlot) continue;
        const auto record = opened.record(slot);
        if (!record) return false;
        candidates.push_back({record->stamp, record->offset, slot, record->length});
    }
    const size_t leaving = std::min(size_t(count), candidates.size());
    std::ranges::nth_element(candidates, candidates.begin() + ptrdiff_t(leaving));
    for (size_t i = 0; i < leaving; ++i) {
        index[candidates[i].slot] = freeSlot;
        header.liveBytes -= std::min(header.liveBytes, candidates[i].length);
        header.deadBytes += candidates[i].length;
    }
    header.used = countUsed(index);
    ++header.evictions;
    return opened.writeIndex(index) && opened.writeHeader();
}

bool recount(OpenCache& opened) {
    std::vector<uint32_t> index;
    if (!opened.readIndex(index)) return false;
    opened.header.used = countUsed(index);
    return opened.writeHeader();
}
