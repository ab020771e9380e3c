// Columns of different widths side by side, and the part of them that a window shows.
#pragma once

#include <cstddef>
#include <vector>

class StripColumns {
public:
    void Reset(int count, int width);
    void SetViewWidth(int width);
    int GetCount() const { return int(edges.size()) - 1; }

    int GetLeft(int column) const { return edges[size_t(column)] - offset; } // in the view
    int GetWidth(int column) const { return edges[size_t(column) + 1] - edges[size_t(column)]; }
    int HitTest(int x) const; // -1: none

    // Those that can be seen at least in part.
    int GetFirst() const { return HitTest(0); } // -1: there are none
    int GetEnd() const;

    // The column that is kept stays at its place in the view, as far as the ends allow.
    void SetWidth(int column, int width, int kept);
    void Remove(int column);
    void ScrollBy(int distance); // to the right; stops at the ends

private:
    std::vector<int> edges{0}; // the left one of each column, and the end
    int viewWidth = 0, offset = 0;
};
