#include "graphic_filters/import/psimport/dash_pattern.h"

#include <algorithm>
#include <cmath>
#include <numeric>

std::vector<double> dashesFrom(std::vector<double> lengths, double offset) {
    if (lengths.size() % 2) lengths.insert(lengths.end(), lengths.begin(), lengths.end());
    const double total = std::accumulate(lengths.begin(), lengths.end(), 0.0);
    if (!(total > 0) || std::ranges::any_of(lengths, [](double length) { return length < 0; })) return {};
    offset = std::fmod(std::fmod(offset, total) + total, total);
    if (offset == 0) return lengths;
    size_t first = 0;
    while (first + 1 < lengths.size() && offset >= lengths[first])
        offset -= lengths[first++];
    std::vector<double> result;
    if (first % 2) result.push_back(0); // it begins within a gap
    result.push_back(lengths[first] - offset);
    for (size_t i = 1; i < lengths.size(); ++i)
        result.push_back(lengths[(first + i) % lengths.size()]);
    result.push_back(offset);
    if (result.size() % 2) result.push_back(0);
    return result;
}
