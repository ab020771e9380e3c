// A table from handles to objects. A handle is a number with a generation, never an address, so a freed or invented
// handle finds nothing.
#pragma once

#include <cstdint>
#include <memory>
#include <mutex>
#include <vector>

template <typename Handle, typename Object>
class HandleTable {
public:
    Handle add(std::shared_ptr<Object> object) {
        std::lock_guard guard(lock);
        uint32_t index;
        if (free.empty()) {
            index = uint32_t(slots.size());
            slots.emplace_back();
        } else {
            index = free.back();
            free.pop_back();
        }
        slots[index].object = std::move(object);
        return toHandle(index, slots[index].generation);
    }

    // The object exists for as long as the caller holds the pointer, even if another thread removes the handle.
    std::shared_ptr<Object> find(Handle handle) const {
        std::lock_guard guard(lock);
        const Slot* slot = slotOf(handle);
        return slot ? slot->object : nullptr;
    }

    std::shared_ptr<Object> remove(Handle handle) {
        std::lock_guard guard(lock);
        Slot* slot = const_cast<Slot*>(slotOf(handle));
        if (!slot) return nullptr;
        ++slot->generation;
        free.push_back(uint32_t(slot - slots.data()));
        return std::move(slot->object);
    }

private:
    struct Slot {
        std::shared_ptr<Object> object;
        uint32_t generation = 1;
    };
    static Handle toHandle(uint32_t index, uint32_t generation) {
        return reinterpret_cast<Handle>(uintptr_t(generation) << 32 | uintptr_t(index + 1));
    }
    const Slot* slotOf(Handle handle) const {
        auto value = reinterpret_cast<uintptr_t>(handle);
        uint32_t index = uint32_t(value) - 1;
        if (uint32_t(value) == 0 || index >= slots.size()) return nullptr;
        const Slot& slot = slots[index];
        return slot.object && slot.generation == uint32_t(value >> 32) ? &slot : nullptr;
    }

    mutable std::mutex lock;
    std::vector<Slot> slots;
    std::vector<uint32_t> free;
};
