// Values that many objects share and a file stores once: pictures and text styles. Objects refer to them by handles (1
// is the first entry), and each reference is counted. Entries never move, so unused ones are only removed from the end.
#pragma once

#include "v3_engine/base/archive.h"

// `Entry` has a counter `uses`, a movable `value` that converts to false while it is empty, and Equals(value). If its
// constant `zeroIsLast` is true, objects without a handle have the last value, else none.
template <typename Entry>
class CV3SharedPool {
public:
    using Value = decltype(Entry::value);

    // Adds the value, or finds an equal one, and counts a use of it. Returns its handle, or 0 if there are too many.
    uint16_t AddValue(Value value) {
        for (const auto& node : entries)
            if (node->object->uses > 0 && node->object->Equals(value)) return use(*node);
        const auto free = std::ranges::find_if(entries, [](const auto& node) { return node->object->uses == 0; });
        if (free == entries.end() && entries.GetCount() >= UINT16_MAX) return 0;
        auto& node = free == entries.end() ? entries.Append(std::make_shared<Entry>()) : **free;
        node->value = std::move(value);
        return use(node);
    }
    // Returns false if no value in use has this handle.
    bool AddRefHandle(uint32_t handle) {
        auto* node = inUse(handle);
        return node && use(*node);
    }
    // Returns true if that was the last use, and so the value was removed.
    bool ReleaseHandle(uint32_t handle) {
        auto* node = inUse(handle);
        if (!node || --(*node)->uses > 0) return false;
        (*node)->value = {};
        while (!entries.IsEmpty() && (*entries.GetLast())->uses == 0)
            entries.Remove(*entries.GetLast());
        return true;
    }
    // Any handle outside of the list, also 0, returns the last entry, since files rely on that. Null if the entry is
    // unused or the list is empty.
    Entry* GetEntry(uint32_t handle) const {
        auto* node = entries.GetAt(std::min<size_t>(handle - 1u, entries.GetCount() - 1));
        return node && (*node)->uses > 0 ? node->object.get() : nullptr;
    }
    const CV3List<Entry>& GetList() const { return entries; }
    void Clear() { entries.Clear(); }

    void Exchange(CV3Archive& archive) {
        if (archive.IsLoading()) entries.Clear();
        archive.List(entries, 0, CV3Archive::Packing::packed);
    }

private:
    using Node = CV3Node<Entry>;
    Node* inUse(uint32_t handle) const {
        Node* node = handle > 0 ? entries.GetAt(handle - 1) : nullptr;
        return node && (*node)->uses > 0 ? node : nullptr;
    }
    uint16_t use(Node& node) {
        ++node->uses;
        return uint16_t(entries.IndexOf(node) + 1);
    }
    CV3List<Entry> entries;
};

// Holds one use of a value in a pool, and releases it in the destructor. Each copy is counted.
template <typename Entry>
class CV3PoolUse {
public:
    using Pool = CV3SharedPool<Entry>;

    CV3PoolUse() = default;
    // Takes over a use that is counted already: by AddValue(), or in a file, which stores the counts.
    CV3PoolUse(std::shared_ptr<Pool> pool, uint32_t handle)
        : pool(std::move(pool))
        , handle(handle) {}
    CV3PoolUse(const CV3PoolUse& other)
        : pool(other.pool)
        , handle(pool && pool->AddRefHandle(other.handle) ? other.handle : 0) {}
    CV3PoolUse(CV3PoolUse&& other) noexcept
        : pool(std::move(other.pool))
        , handle(std::exchange(other.handle, 0)) {}
    CV3PoolUse& operator=(const CV3PoolUse& other) { return *this = CV3PoolUse(other); }
    // Swaps, so that `other` releases the old use; vectors of uses move fast.
    CV3PoolUse& operator=(CV3PoolUse&& other) noexcept {
        std::swap(pool, other.pool);
        std::swap(handle, other.handle);
        return *this;
    }
    ~CV3PoolUse() {
        if (pool) pool->ReleaseHandle(handle);
    }

    uint32_t GetHandle() const { return handle; }
    const std::shared_ptr<Pool>& GetPool() const { return pool; }
    Entry* GetEntry() const { return pool && (handle || Entry::zeroIsLast) ? pool->GetEntry(handle) : nullptr; }
    void Exchange(CV3Archive& archive, const std::shared_ptr<Pool>& ofDocument) {
        uint32_t stored = handle;
        archive.Value(stored);
        if (archive.IsLoading()) *this = Read(archive, ofDocument, stored);
    }
    static CV3PoolUse Read(const CV3Archive& archive, const std::shared_ptr<Pool>& pool, uint32_t stored) {
        if (archive.context.isCopying && pool) pool->AddRefHandle(stored);
        return {pool, stored};
    }

private:
    std::shared_ptr<Pool> pool;
    uint32_t handle = 0;
};
