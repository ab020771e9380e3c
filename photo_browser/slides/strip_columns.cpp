/*
 * Keeps the column edges as running sums, so that positions, widths and hits follow from `edges`
 * and `offset`; changes of a width or the view end in ScrollBy(), which limits the offset again.
 */
#include "photo_browser/slides/strip_columns.h"

#include <algorithm>

void StripColumns::Reset(int count, int width) {
    edges.resize(size_t(count) + 1);
    for (size_t i = 0; i < edges.size(); ++i)
        edges[i] = int(i) * width;
    offset = 0;
}

void StripColumns::SetViewWidth(int width) {
    viewWidth = width;
    ScrollBy(0);
}

int StripColumns::HitTest(int x) const {
    const int place = x + offset;
    if (place < 0 || place >= edges.back()) return -1;
    return int(std::ranges::upper_bound(edges, place) - edges.begin()) - 1;
}

int StripColumns::GetEnd() const {
    // The final edge is left out, so the result is at most the column count. With columns of 100,
    // an offset of 450 and a view of 250, the first edge not below 700 is number 7.
    return int(std::ranges::lower_bound(edges.begin(), edges.end() - 1, offset + viewWidth) - edges.begin());
}

void StripColumns::SetWidth(int column, int width, int kept) {
    const int growth = width - GetWidth(column);
    for (size_t i = size_t(column) + 1; i < edges.size(); ++i)
        edges[i] += growth;
    ScrollBy(column < kept ? growth : 0);
}

void StripColumns::Remove(int column) {
    SetWidth(column, 0, column);
    edges.erase(edges.begin() + column);
}

void StripColumns::ScrollBy(int distance) {
    offset = std::clamp(offset + distance, 0, std::max(0, edges.back() - viewWidth));
}
