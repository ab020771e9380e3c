// Gives the entries of a host's menu the numbers 1, 2, 3 ..., so that the desktop can add its own behind them, and puts
// the old ones back at the end.
#pragma once

#include <vector>

#include "platform/windows/menu.h"

class MenuIds {
public:
    explicit MenuIds(HMENU menu);
    ~MenuIds();
    MenuIds(const MenuIds&) = delete;

    UINT nextFree() const { return UINT(own.size()) + 1; }
    uintptr_t ownId(UINT number) const { return own[number - 1]; } // number < nextFree()

private:
    template <typename Change>
    static void forEachEntry(HMENU menu, Change change);
    const HMENU menu;
    std::vector<uintptr_t> own;
};
