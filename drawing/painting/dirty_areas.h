// What of a picture is to be drawn again, in the order in which it changed.
#pragma once

#include <vector>

#include "platform/base/types.h"

#pragma GCC visibility push(default)

class DirtyAreas {
public:
    void add(const RECT& area); // empty ones are left out; those that lie close together become one
    void clear() { areas.clear(); }
    bool empty() const { return areas.empty(); }
    // The next one, or its upper part when it has more rows; the rest comes after all others.
    RECT take(int mostRows);

private:
    std::vector<RECT> areas;
};

#pragma GCC visibility pop
