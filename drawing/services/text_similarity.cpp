#include "drawing/services/text_similarity.h"

#include <cstdint>
#include <vector>

// Returns the minimum number of deleted and inserted bytes that converts one text into the other (Myers, "An O(ND)
// difference algorithm"). For each number of changes it computes the farthest position on each diagonal.
static size_t changesBetween(std::string_view a, std::string_view b) {
    const int64_t most = int64_t(a.size() + b.size());
    std::vector<int64_t> reached(size_t(2 * most + 3));
    auto on = [&](int64_t diagonal) -> int64_t& { return reached[size_t(diagonal + most + 1)]; };
    for (int64_t changes = 0; changes <= most; ++changes)
        for (int64_t diagonal = -changes; diagonal <= changes; diagonal += 2) {
            const bool down = diagonal == -changes || (diagonal != changes && on(diagonal - 1) < on(diagonal + 1));
            int64_t x = down ? on(diagonal + 1) : on(diagonal - 1) + 1;
            while (x < int64_t(a.size()) && x - diagonal < int64_t(b.size()) && a[size_t(x)] == b[size_t(x - diagonal)])
                ++x;
            on(diagonal) = x;
            if (x >= int64_t(a.size()) && x - diagonal >= int64_t(b.size())) return size_t(changes);
        }
    return size_t(most);
}

double StringSimilarity(std::string_view a, std::string_view b) {
    if (a.empty() || b.empty()) return a.size() == b.size();
    const double both = double(a.size() + b.size());
    return (both - double(changesBetween(a, b))) / both;
}
