/*
 * Puts the interfaces IStream and ILockBytes on top of a ByteStore, which does the actual reading
 * and writing. StoreStream adds a position to the store, while StoreLockBytes passes on the
 * offsets of its caller. BlockStore is the store for a global memory block; other stores come from
 * viewStore() and openFileStore(). Streams made by Clone() share one store, so a change through
 * one is visible through the other.
 */
#include "platform/objects/streams.h"

#include <algorithm>
#include <atomic>
#include <cstring>
#include <mutex>

#include "platform/base/memory_block.h"
#include "platform/objects/byte_store.h"
#include "platform/objects/component.h"

namespace {
class BlockStore : public ByteStore {
public:
    // An owned block is freed with the store, which happens when the last stream or byte array
    // using it is gone.
    BlockStore(HGLOBAL block, bool owned)
        : block(block)
        , owned(owned) {}
    ~BlockStore() override {
        if (owned) GlobalFree(block);
    }
    // Reading at or behind the end succeeds with 0 bytes. With a size of 10, reading 5 bytes at
    // offset 8 yields 2.
    HRESULT read(uint64_t offset, void* buffer, size_t count, size_t& done) override {
        // Keeps a write or a change of size from moving the block while its bytes are being
        // copied.
        std::lock_guard guard(lock);
        done = 0;
        BlockLock bytes(block);
        if (!bytes) return STG_E_READFAULT;
        const size_t size = bytes.size();
        if (offset < size) done = std::min<size_t>(count, size - offset);
        if (done > 0) std::memcpy(buffer, bytes.get() + offset, done);
        return S_OK;
    }
    HRESULT write(uint64_t offset, const void* from, size_t count) override {
        std::lock_guard guard(lock);
        const uint64_t end = offset + count;
        // The sum is smaller than the offset only if it has overflowed.
        if (end < offset) return STG_E_MEDIUMFULL;
        // The block only grows here, and a gap before the offset is filled with zeros: writing 1
        // byte at offset 5 to a block of 2 bytes makes it 6 bytes long, with zeros at 2 to 4.
        if (end > GlobalSize(block) && !GlobalReAlloc(block, end, GMEM_MOVEABLE | GMEM_ZEROINIT))
            return STG_E_MEDIUMFULL;
        BlockLock bytes(block);
        if (!bytes) return STG_E_WRITEFAULT;
        std::memcpy(bytes.get() + offset, from, count);
        return S_OK;
    }
    HRESULT setSize(uint64_t size) override {
        std::lock_guard guard(lock);
        return GlobalReAlloc(block, size, GMEM_MOVEABLE | GMEM_ZEROINIT) ? S_OK : STG_E_MEDIUMFULL;
    }
    uint64_t size() override { return GlobalSize(block); }

    // Public for blockOf(). The result of GlobalReAlloc() is tested but not stored, so the code
    // relies on the handle staying the same when the block is resized.
    const HGLOBAL block;

private:
    const bool owned;
    std::mutex lock;
};

class StoreStream : public Component<IStream> {
public:
    StoreStream(std::shared_ptr<ByteStore> store, uint64_t position)
        : store(std::move(store))
        , position(position) {}

    HRESULT Read(void* buffer, uint32_t count, uint32_t* read) override {
        if (read) *read = 0;
        if (!buffer) return STG_E_INVALIDPOINTER;
        size_t done = 0;
        const HRESULT result = store->read(position, buffer, count, done);
        // Also advances after a failure, by the bytes that the store reports as read.
        position += done;
        if (read) *read = uint32_t(done);
        return result;
    }
    HRESULT Write(const void* buffer, uint32_t count, uint32_t* written) override {
        if (written) *written = 0;
        if (!buffer) return STG_E_INVALIDPOINTER;
        // Returns before the store is asked, so that writing nothing behind the end doesn't
        // enlarge it.
        if (count == 0) return S_OK;
        const HRESULT result = store->write(position, buffer, count);
        if (FAILED(result)) return result;
        position += count;
        if (written) *written = count;
        return result;
    }
    HRESULT Seek(int64_t move, uint32_t origin, uint64_t* newPosition) override {
        // The selection below treats every remaining value as STREAM_SEEK_END, so unknown ones
        // must be refused first.
        if (origin > STREAM_SEEK_END) return STG_E_INVALIDFUNCTION;
        const uint64_t from = origin == STREAM_SEEK_SET   ? 0
                              : origin == STREAM_SEEK_CUR ? position.load()
                                                          : store->size();
        int64_t target = 0;
        // Refuses positions before the start and sums that don't fit; the position then stays
        // unchanged. A target behind the end is allowed, and the store isn't enlarged until
        // something is written there.
        if (__builtin_add_overflow(int64_t(from), move, &target) || target < 0) return STG_E_INVALIDFUNCTION;
        position = uint64_t(target);
        if (newPosition) *newPosition = position;
        return S_OK;
    }
    HRESULT SetSize(uint64_t size) override { return store->setSize(size); }
    HRESULT CopyTo(IStream* target, uint64_t count, uint64_t* read, uint64_t* written) override {
        if (read) *read = 0;
        if (written) *written = 0;
        if (!target) return STG_E_INVALIDPOINTER;
        // The buffer has at most 256 KiB, and less if less is requested. Copying 600000 bytes
        // takes pieces of 262144, 262144 and 75712. UINT64_MAX as the count copies everything up
        // to the end.
        std::vector<uint8_t> piece(size_t(std::min<uint64_t>(count, 1 << 18)));
        while (count > 0) {
            uint32_t had = 0, put = 0;
            HRESULT result = Read(piece.data(), uint32_t(std::min<uint64_t>(count, piece.size())), &had);
            if (FAILED(result)) return result;
            // The end of the source isn't an error, even if fewer bytes than requested were
            // copied; the caller learns the number from the counters.
            if (had == 0) break;
            if (read) *read += had;
            result = target->Write(piece.data(), had, &put);
            // Counted before the result is checked, so that the caller also learns about a part
            // written before a failure.
            if (written) *written += put;
            if (FAILED(result)) return result;
            // A target that accepts only a part without reporting an error would otherwise leave a
            // gap in the copy.
            if (put != had) return STG_E_MEDIUMFULL;
            count -= had;
        }
        return S_OK;
    }
    HRESULT Commit(uint32_t) override { return store->flush(); }
    // Writes go directly to the store, so the stream holds nothing that it could take back.
    HRESULT Revert() override { return S_OK; }
    HRESULT Stat(STATSTG* status, uint32_t flags) override {
        if (!status) return STG_E_INVALIDPOINTER;
        *status = {};
        // Comes first because the lines below overwrite some of what the store fills in: the name
        // if it isn't wanted, and the type and size in any case.
        store->describe(*status);
        if (flags & STATFLAG_NONAME) status->name.clear();
        status->type = STGTY_STREAM;
        status->cbSize = store->size();
        return S_OK;
    }
    HRESULT Clone(IStream** copy) override {
        // The copy starts at the current position; after that the two positions are independent.
        if (!copy) return STG_E_INVALIDPOINTER;
        *copy = new StoreStream(store, position);
        return S_OK;
    }

    const std::shared_ptr<ByteStore> store;

private:
    std::atomic<uint64_t> position;
};

// Has no position of its own, so calls don't influence each other except through the content of
// the store.
class StoreLockBytes : public Component<ILockBytes> {
public:
    explicit StoreLockBytes(std::shared_ptr<ByteStore> store)
        : store(std::move(store)) {}
    HRESULT ReadAt(uint64_t offset, void* buffer, uint32_t count, uint32_t* read) override {
        if (read) *read = 0;
        if (!buffer) return STG_E_INVALIDPOINTER;
        size_t done = 0;
        const HRESULT result = store->read(offset, buffer, count, done);
        if (read) *read = uint32_t(done);
        return result;
    }
    HRESULT WriteAt(uint64_t offset, const void* buffer, uint32_t count, uint32_t* written) override {
        if (written) *written = 0;
        if (!buffer) return STG_E_INVALIDPOINTER;
        const HRESULT result = store->write(offset, buffer, count);
        if (written && SUCCEEDED(result)) *written = count;
        return result;
    }
    HRESULT Flush() override { return store->flush(); }
    HRESULT SetSize(uint64_t size) override { return store->setSize(size); }
    HRESULT Stat(STATSTG* status, uint32_t) override {
        if (!status) return STG_E_INVALIDPOINTER;
        *status = {};
        status->type = STGTY_LOCKBYTES;
        status->cbSize = store->size();
        return S_OK;
    }

    const std::shared_ptr<ByteStore> store;
};

// A null block means a new, empty one. If that can't be allocated, the result is null, which the
// callers report as E_OUTOFMEMORY.
std::shared_ptr<ByteStore> blockStore(HGLOBAL block, bool deleteOnRelease) {
    if (!block) block = GlobalAlloc(GMEM_MOVEABLE, 0);
    return block ? std::make_shared<BlockStore>(block, deleteOnRelease) : nullptr;
}

// Finds the block behind an interface in two steps: the object must be a Wrapper of this file, and
// its store must be a BlockStore. A stream on a file passes the first test but not the second. In
// both cases, and for a null object, the handle becomes null and the result is E_INVALIDARG. The
// handle is only lent: an owned block still goes away with its store.
template <typename Wrapper, typename Interface>
HRESULT blockOf(Interface* object, HGLOBAL* out) {
    if (!out) return E_INVALIDARG;
    auto* wrapper = dynamic_cast<Wrapper*>(object);
    auto* store = wrapper ? dynamic_cast<BlockStore*>(wrapper->store.get()) : nullptr;
    *out = store ? store->block : nullptr;
    return store ? S_OK : E_INVALIDARG;
}
} // namespace

IStream* newStream(std::shared_ptr<ByteStore> store) { return new StoreStream(std::move(store), 0); }

HRESULT CreateStreamOnHGlobal(HGLOBAL block, bool deleteOnRelease, IStream** out) {
    if (!out) return E_INVALIDARG;
    auto store = blockStore(block, deleteOnRelease);
    *out = store ? newStream(std::move(store)) : nullptr;
    return *out ? S_OK : E_OUTOFMEMORY;
}

HRESULT GetHGlobalFromStream(IStream* stream, HGLOBAL* out) { return blockOf<StoreStream>(stream, out); }

HRESULT CreateStreamOnMemory(std::span<const uint8_t> bytes, IStream** out) {
    if (!out) return E_INVALIDARG;
    *out = newStream(viewStore(bytes));
    return S_OK;
}

HRESULT CreateStreamOnFile(const std::string& path, uint32_t mode, IStream** out) {
    if (!out) return E_INVALIDARG;
    *out = nullptr;
    auto store = openFileStore(path, mode);
    // The output has already been set to null, so the caller finds no stream after a failure.
    if (!store) return storageResult(store.error());
    *out = newStream(std::move(*store));
    return S_OK;
}

HRESULT CreateILockBytesOnHGlobal(HGLOBAL block, bool deleteOnRelease, ILockBytes** out) {
    if (!out) return E_INVALIDARG;
    auto store = blockStore(block, deleteOnRelease);
    *out = store ? new StoreLockBytes(std::move(store)) : nullptr;
    return *out ? S_OK : E_OUTOFMEMORY;
}

HRESULT GetHGlobalFromILockBytes(ILockBytes* bytes, HGLOBAL* out) { return blockOf<StoreLockBytes>(bytes, out); }
