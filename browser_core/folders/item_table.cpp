/*
 * Keeps the items in reusable slots and packs a slot's generation and its number plus one into
 * each handle, so that a handle stops matching once its item is removed.
 */
#include "browser_core/folders/item_table.h"

ItemTable& ItemTable::shared() {
    static ItemTable table;
    return table;
}

void ItemTable::add(Item& item, Folder& folder) {
    if (free.empty()) {
        free.push_back(uint32_t(slots.size()));
        slots.emplace_back();
    }
    const uint32_t index = free.back();
    free.pop_back();
    Slot& slot = slots[index];
    slot.item = &item;
    slot.folder = &folder;
    // Slot 0 in generation 1 gives 0x100000001. After a removal the same slot gives 0x200000001,
    // so the old handle fails the comparison in find.
    item.handle = reinterpret_cast<KpxItem>(uintptr_t(slot.generation) << 32 | uintptr_t(index + 1));
}

void ItemTable::remove(Item& item) {
    if (!item.handle) return;
    const uint32_t index = uint32_t(reinterpret_cast<uintptr_t>(std::exchange(item.handle, nullptr))) - 1;
    slots[index] = {.generation = slots[index].generation + 1};
    free.push_back(index);
}

Item* ItemTable::find(KpxItem handle, const Folder* folder) const {
    const auto value = reinterpret_cast<uintptr_t>(handle);
    // A lower half of 0 wraps to 0xFFFFFFFF, which the range check rejects.
    const uint32_t index = uint32_t(value) - 1;
    if (!handle || index >= slots.size()) return nullptr;
    const Slot& slot = slots[index];
    return slot.generation == uint32_t(value >> 32) && slot.folder == folder ? slot.item : nullptr;
}
