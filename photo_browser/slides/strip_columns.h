// Calculates the positions of columns with different widths in a scrollable window.
#pragma once

#include <cstddef>
#include <vector>

class StripColumns {
public:
    void Reset(int count, int width);
    void SetViewWidth(int width);
    int GetCount() const { return int(edges.size()) - 1; }

    int GetLeft(int column) const { return edges[size_t(column)] - offset; } // relative to the window
    int GetWidth(int column) const { return edges[size_t(column) + 1] - edges[size_t(column)]; }
    int HitTest(int x) const; // -1 if there is none

    // Range of the columns that are at least partly visible.
    int GetFirst() const { return HitTest(0); } // -1 if there are none
    int GetEnd() const;

    // `kept`: a column that keeps its position in the window, as far as the scrolling range allows.
    void SetWidth(int column, int width, int kept);
    void Remove(int column);
    void ScrollBy(int distance); // positive: shows columns further to the right; limited to the scrolling range

private:
    std::vector<int> edges{0}; // left edges of all columns, and the right edge of the last one
    int viewWidth = 0, offset = 0;
};
