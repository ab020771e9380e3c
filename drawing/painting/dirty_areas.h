// The parts of a picture that must be redrawn, in the order in which they changed.
#pragma once

#include <vector>

#include "platform/base/types.h"

#pragma GCC visibility push(default)

class DirtyAreas {
public:
    void add(const RECT& area); // ignores empty areas; joins neighbouring ones
    void clear() { areas.clear(); }
    bool empty() const { return areas.empty(); }
    // Removes and returns the first area. If it has more than mostRows rows, only its upper part is returned, and the
    // rest is appended to the list.
    RECT take(int mostRows);

private:
    std::vector<RECT> areas;
};

#pragma GCC visibility pop
