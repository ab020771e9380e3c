/*
 * Implements IVnxStream on files and on global memory blocks. CStream passes calls on to its store
 * and adds a stack of saved positions, while the store decides what a short read or a seek beyond
 * the end returns. The exported functions make a store and let handOut() wrap it in a stream. A
 * commit takes the store away, so later calls return E_UNEXPECTED. Memory streams are also listed
 * under a cookie, and that entry keeps them alive until KmfGetHGlobalInStream() removes it.
 */
#include "drawing/services/streams.h"

#include <cstring>
#include <map>
#include <memory>
#include <mutex>
#include <vector>

#include "platform/base/exported.h"
#include "platform/base/memory_block.h"
#include "platform/base/replace_file.h"
#include "platform/objects/component.h"

namespace {
// Stores the bytes of a stream.
class CStreamStore {
public:
    virtual ~CStreamStore() = default;
    virtual HRESULT Read(void* buffer, uint32_t length, uint32_t* count) = 0;
    virtual HRESULT Write(const void* data, uint32_t length, uint32_t* count) = 0;
    virtual HRESULT Seek(int64_t offset, int origin, int64_t* position) = 0;
    virtual HRESULT IsEnd() = 0;
    // Files override commit() and memory blocks override detach(); the other kind of store keeps
    // this failure.
    virtual HRESULT commit() { return E_UNEXPECTED; }
    virtual HRESULT detach(HGLOBAL*) { return E_UNEXPECTED; }
};

// Lets callers pass null for counts and positions they don't need.
void tell(auto* out, auto value) {
    if (out) *out = value;
}

class CFileStore final : public CStreamStore {
public:
    explicit CFileStore(File file)
        : reading(std::move(file)) {}
    explicit CFileStore(ReplaceFile file)
        : writing(std::make_unique<ReplaceFile>(std::move(file))) {}

    HRESULT Read(void* buffer, uint32_t length, uint32_t* count) override {
        const auto got = file().read(buffer, length);
        tell(count, got ? uint32_t(*got) : 0);
        // A short read still delivers its bytes: 20 requested from a file of 8 gives S_FALSE and a
        // count of 8.
        return !got ? E_FAIL : *got == length ? S_OK : S_FALSE;
    }
    HRESULT Write(const void* data, uint32_t length, uint32_t* count) override {
        bool written = writing && writing->write(data, length);
        // commit() waits for the disk. For gigabytes that would take minutes, in which no progress could be shown.
        if (written && (unsynced += length) >= mostUnsynced) {
            // With writes of 1 MB, the 32nd brings `unsynced` to 33554432 and is the one that
            // waits for the disk.
            written = bool(writing->file().sync());
            unsynced = 0;
        }
        tell(count, written ? length : 0);
        return written ? S_OK : E_FAIL;
    }
    HRESULT Seek(int64_t offset, int origin, int64_t* position) override {
        constexpr SeekFrom origins[] = {SeekFrom::begin, SeekFrom::current, SeekFrom::end};
        // Stays -1 if the seek fails, so that an old value isn't taken for the new position.
        tell(position, -1);
        if (origin < 0 || origin > 2) return E_INVALIDARG;
        const auto place = file().seek(offset, origins[origin]);
        if (!place) return E_FAIL;
        tell(position, int64_t(*place));
        return S_OK;
    }
    HRESULT IsEnd() override {
        // Seeking by 0 from the current place returns the position without moving it.
        const auto place = file().seek(0, SeekFrom::current), size = file().size();
        return !place || !size ? E_FAIL : *place >= *size ? S_OK : S_FALSE;
    }
    HRESULT commit() override { return writing && writing->commit() ? S_OK : E_FAIL; }

private:
    // `writing` is set only by the constructor for a ReplaceFile; otherwise `reading` is the open
    // file.
    File& file() { return writing ? writing->file() : reading; }

    static constexpr uint64_t mostUnsynced = 32 << 20;
    uint64_t unsynced = 0;
    File reading;
    std::unique_ptr<ReplaceFile> writing;
};

class CMemoryStore final : public CStreamStore {
public:
    // Takes over the block. If it is null, allocates a new one, which grows on demand.
    explicit CMemoryStore(HGLOBAL memory)
        : block(memory ? memory : GlobalAlloc(GMEM_MOVEABLE, step))
        , end(memory ? GlobalSize(memory) : 0)
        , capacity(memory ? end : step) {}
    ~CMemoryStore() override {
        // After detach() the block is null, as it belongs to the caller then.
        if (block) GlobalFree(block);
    }

    HRESULT Read(void* buffer, uint32_t length, uint32_t* count) override {
        tell(count, 0);
        // The subtraction can't wrap, because `position` never exceeds `end`. A read that asks for
        // too much copies nothing and doesn't move the position.
        if (!block || length > end - position) return E_FAIL;
        const BlockLock<char> bytes(block);
        if (!bytes) return E_FAIL;
        std::memcpy(buffer, bytes.get() + position, length);
        position += length;
        tell(count, length);
        return S_OK;
    }
    HRESULT Write(const void* data, uint32_t length, uint32_t* count) override {
        tell(count, 0);
        if (!block || !makeRoom(length)) return E_FAIL;
        // Locked only after makeRoom(), which may move the block and would leave an earlier
        // pointer dangling.
        const BlockLock<char> bytes(block);
        if (!bytes) return E_FAIL;
        std::memcpy(bytes.get() + position, data, length);
        position += length;
        // Overwriting earlier bytes keeps the size; only a write that passes the end extends it.
        end = std::max(end, position);
        tell(count, length);
        return S_OK;
    }
    HRESULT Seek(int64_t offset, int origin, int64_t* newPosition) override {
        if (!block) return E_FAIL;
        if (origin < IVnxStream::fromStart || origin > IVnxStream::fromEnd) return E_INVALIDARG;
        // In the order of IVnxStream::Origin, whose values are the indexes.
        const size_t bases[] = {0, position, end};
        int64_t target = 0;
        if (__builtin_add_overflow(int64_t(bases[origin]), offset, &target)) return E_FAIL;
        // The end itself is allowed, but nothing beyond it, so no gap of unwritten bytes can
        // arise.
        if (target < 0 || uint64_t(target) > end) return E_FAIL;
        position = size_t(target);
        tell(newPosition, target);
        return S_OK;
    }
    HRESULT IsEnd() override { return position == end ? S_OK : S_FALSE; }
    // Shrinks the block to the size of the data before returning it.
    HRESULT detach(HGLOBAL* memory) override {
        if (block && end < capacity) GlobalReAlloc(block, end, GMEM_MOVEABLE);
        *memory = std::exchange(block, nullptr);
        // Without a block, Read(), Write() and Seek() fail from now on, and IsEnd() returns S_OK.
        position = end = capacity = 0;
        return S_OK;
    }

private:
    static constexpr size_t step = 32768;
    bool makeRoom(size_t length) {
        if (position + length < capacity) return true;
        // Grows by half or by `length` rounded up to a larger multiple of `step`, whichever is
        // more, so one call is enough. Writing 40000 bytes to a new block adds 65536 to 32768,
        // which gives 98304. At 80000, another 40000 don't fit, and 65536 exceeds half of the
        // capacity, so it becomes 163840.
        const size_t wanted = capacity + std::max(capacity / 2, (length / step + 1) * step);
        if (!GlobalReAlloc(block, wanted, GMEM_MOVEABLE)) return false;
        capacity = wanted;
        return true;
    }

    HGLOBAL block;
    // position <= end <= capacity holds between calls; the bytes from `end` to `capacity` are
    // spare room.
    size_t position = 0, end, capacity;
};

class CStream final : public Component<IVnxStream> {
public:
    explicit CStream(std::unique_ptr<CStreamStore> store)
        : store(std::move(store)) {}

    HRESULT Read(void* buffer, uint32_t length, uint32_t* count) override {
        return store ? store->Read(buffer, length, count) : E_UNEXPECTED;
    }
    HRESULT Write(const void* data, uint32_t length, uint32_t* count) override {
        return store ? store->Write(data, length, count) : E_UNEXPECTED;
    }
    HRESULT Seek(int64_t offset, int origin, int64_t* position) override {
        return store ? store->Seek(offset, origin, position) : E_UNEXPECTED;
    }
    HRESULT Tell(int64_t* position) override { return Seek(0, fromHere, position); }
    HRESULT Command(int code) override;
    HRESULT commit() {
        // The store leaves the stream whatever the result is, so a failed commit can't be
        // repeated.
        const auto done = std::exchange(store, nullptr);
        return done ? done->commit() : E_UNEXPECTED;
    }
    HRESULT detach(HGLOBAL* memory) { return store ? store->detach(memory) : E_UNEXPECTED; }

private:
    std::unique_ptr<CStreamStore> store;
    std::vector<int64_t> saved;
};

HRESULT CStream::Command(int code) {
    if (!store) return E_UNEXPECTED;
    switch (code) {
    case isAtEnd: return store->IsEnd();
    case savePosition: {
        int64_t here = 0;
        const HRESULT result = Tell(&here);
        // Saved only if the position is known, so a restore never goes to a made-up place.
        if (SUCCEEDED(result)) saved.push_back(here);
        return result;
    }
    case restorePosition: {
        if (saved.empty()) return E_FAIL;
        const int64_t back = saved.back();
        // Removed before the seek, so the entry is used up even if the seek fails.
        saved.pop_back();
        return Seek(back, fromStart, nullptr);
    }
    default: return S_FALSE;
    }
}

// Streams whose memory blocks may be requested by their cookie.
struct Cookies {
    std::mutex lock;
    // The reference keeps a stream and its block alive after the caller has released the stream.
    std::map<uintptr_t, Holder<CStream>> streams;
    uintptr_t last = 0;
};
Cookies& cookies() {
    // Never deleted, so it stays usable while static objects are destroyed at exit.
    static auto* all = new Cookies;
    return *all;
}

// Common code of functions that return a new stream.
template <typename Make>
HRESULT handOut(IVnxStream** out, Make make) {
    if (!out) return E_INVALIDARG;
    *out = nullptr;
    return exported(
        [&]() -> HRESULT {
            std::unique_ptr<CStreamStore> store = make();
            if (!store) return E_FAIL;
            *out = new CStream(std::move(store));
            return S_OK;
        },
        E_OUTOFMEMORY);
}
} // namespace

HRESULT KmfCreateFileStream(const char* path, IVnxStream** out) {
    if (!path) return E_INVALIDARG;
    return handOut(out, [&] {
        auto file = ReplaceFile::open(path);
        return file ? std::make_unique<CFileStore>(std::move(*file)) : nullptr;
    });
}
HRESULT OpenFileStreamForRead(const char* path, IVnxStream** out) {
    if (!path) return E_INVALIDARG;
    return handOut(out, [&] {
        auto file = File::open(path);
        return file ? std::make_unique<CFileStore>(std::move(*file)) : nullptr;
    });
}
HRESULT KmfCommitFileStream(IVnxStream* stream) {
    // Null and streams of other classes give a null pointer here, hence E_INVALIDARG.
    auto* own = dynamic_cast<CStream*>(stream);
    return own ? exported([&] { return own->commit(); }, E_FAIL) : E_INVALIDARG;
}

HRESULT KmfOpenStreamOnHGlobal(IVnxStream** out, HGLOBAL memory, uintptr_t* cookie) {
    if (!cookie) return E_INVALIDARG;
    *cookie = 0;
    // If `out` is null, no store is made and the block remains the caller's.
    const HRESULT result = handOut(out, [&] { return std::make_unique<CMemoryStore>(memory); });
    if (FAILED(result)) return result;
    std::lock_guard guard(cookies().lock);
    *cookie = ++cookies().last;
    // The cast is valid because handOut() creates nothing but a CStream.
    cookies().streams[*cookie] = static_cast<CStream*>(*out);
    return S_OK;
}
HRESULT KmfGetHGlobalInStream(uintptr_t cookie, HGLOBAL* memory) {
    if (memory) *memory = nullptr;
    std::unique_lock guard(cookies().lock);
    // Taking the entry out makes a cookie work once. The stream is detached and released after
    // unlocking, so other threads don't wait for that.
    const auto found = cookies().streams.extract(cookie);
    guard.unlock();
    if (!found) return E_INVALIDARG;
    return memory ? found.mapped()->detach(memory) : S_OK;
}
