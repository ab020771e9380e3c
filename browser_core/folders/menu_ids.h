// Replaces the IDs in a host's menu by 1, 2, 3 ..., so that the desktop can add its commands with higher IDs. The
// destructor restores the old ones.
#pragma once

#include <vector>

#include "platform/windows/menu.h"

class MenuIds {
public:
    explicit MenuIds(HMENU menu);
    ~MenuIds();
    MenuIds(const MenuIds&) = delete;

    UINT nextFree() const { return UINT(own.size()) + 1; }
    uintptr_t ownId(UINT number) const { return own[number - 1]; } // `number` must be less than nextFree()

private:
    template <typename Change>
    static void forEachEntry(HMENU menu, Change change);
    const HMENU menu;
    std::vector<uintptr_t> own;
};
