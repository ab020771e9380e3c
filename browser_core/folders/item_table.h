// Names the items of all folders. A stale handle finds nothing. On the owner's thread only, so it needs no lock.
#pragma once

#include <vector>

#include "browser_core/folders/item.h"

class Folder;

class ItemTable {
public:
    static ItemTable& shared();
    void add(Item& item, Folder& folder);                   // gives it its handle
    void remove(Item& item);                                // and takes it away
    Item* find(KpxItem handle, const Folder* folder) const; // null also when it is another folder's

private:
    struct Slot {
        Item* item = nullptr;
        Folder* folder = nullptr;
        uint32_t generation = 1;
    };
    std::vector<Slot> slots;
    std::vector<uint32_t> free;
};
