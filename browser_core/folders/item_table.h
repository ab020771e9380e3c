// The handles of the items of all folders. A handle that is no longer valid finds nothing. To be used on the owner's
// thread only, so there is no lock.
#pragma once

#include <vector>

#include "browser_core/folders/item.h"

class Folder;

class ItemTable {
public:
    static ItemTable& shared();
    void add(Item& item, Folder& folder);                   // assigns item.handle
    void remove(Item& item);                                // resets item.handle
    Item* find(KpxItem handle, const Folder* folder) const; // null if it is invalid or belongs to another folder

private:
    struct Slot {
        Item* item = nullptr;
        Folder* folder = nullptr;
        uint32_t generation = 1;
    };
    std::vector<Slot> slots;
    std::vector<uint32_t> free;
};
