/*
 * Provides the two kinds of byte stores, one over an open file and one over memory, and translates
 * file errors into storage results. The factory functions at the end choose the kind and the
 * access, and callers see just the common interface. File stores serialize their operations
 * because they share one file position. Memory stores can't be changed, so they need no lock.
 */
#include "platform/objects/byte_store.h"

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <mutex>

#include "platform/base/file.h"

namespace {
class FileStore : public ByteStore {
public:
    FileStore(File file, bool writable)
        : file(std::move(file))
        , writable(writable) {}

    HRESULT read(uint64_t offset, void* buffer, size_t count, size_t& done) override {
        std::lock_guard guard(lock);
        done = 0;
        // Seeking and reading must happen under the same lock, or another thread could move the
        // position in between.
        if (!file.seek(int64_t(offset))) return STG_E_READFAULT;
        auto result = file.read(buffer, count);
        if (!result) return STG_E_READFAULT;
        done = *result;
        return S_OK;
    }
    HRESULT write(uint64_t offset, const void* bytes, size_t count) override {
        std::lock_guard guard(lock);
        if (!writable) return STG_E_ACCESSDENIED;
        if (!file.seek(int64_t(offset))) return STG_E_WRITEFAULT;
        auto result = file.write(bytes, count);
        return result ? S_OK : storageResult(result.error());
    }
    HRESULT setSize(uint64_t size) override {
        std::lock_guard guard(lock);
        if (!writable) return STG_E_ACCESSDENIED;
        auto result = file.setSize(size);
        return result ? S_OK : storageResult(result.error());
    }
    uint64_t size() override {
        std::lock_guard guard(lock);
        // A size that can't be determined is reported as 0.
        return file.size().valueOr(0);
    }
    HRESULT flush() override {
        std::lock_guard guard(lock);
        // Nothing can have been written, so there is nothing to sync and flushing succeeds.
        if (!writable) return S_OK;
        auto result = file.sync();
        return result ? S_OK : storageResult(result.error());
    }
    // The name is set even if the file's information can't be read; the times then keep their
    // previous values.
    void describe(STATSTG& status) override {
        status.name = file.path();
        if (auto info = fileInfo(file.path())) {
            status.mtime = info->written;
            status.ctime = info->created;
            status.atime = info->accessed;
        }
    }

private:
    std::mutex lock; // the clones of a stream share the file and its position
    File file;
    const bool writable;
};

class MemoryStore : public ByteStore {
public:
    explicit MemoryStore(std::vector<uint8_t> given)
        : owned(std::move(given))
        , bytes(owned) {}
    explicit MemoryStore(std::span<const uint8_t> bytes)
        : bytes(bytes) {}
    HRESULT read(uint64_t offset, void* buffer, size_t count, size_t& done) override {
        // Comparing first keeps the subtraction from wrapping around. With 10 bytes, reading 5 at
        // offset 8 gives 2, and at offset 12 gives 0, which still counts as success.
        done = offset < bytes.size() ? std::min<size_t>(count, bytes.size() - offset) : 0;
        if (done > 0) std::memcpy(buffer, bytes.data() + offset, done);
        return S_OK;
    }
    HRESULT write(uint64_t, const void*, size_t) override { return STG_E_ACCESSDENIED; }
    HRESULT setSize(uint64_t) override { return STG_E_ACCESSDENIED; }
    uint64_t size() override { return bytes.size(); }

private:
    // Must be declared before `bytes`, which refers to its memory and is initialized after it. It
    // stays empty if the store only views bytes of the caller.
    const std::vector<uint8_t> owned;
    const std::span<const uint8_t> bytes;
};
} // namespace

// Expects errno values in the error's code. Codes that aren't listed become a write fault,
// whatever the operation was.
HRESULT storageResult(const Error& error) {
    switch (error.code) {
    case ENOENT: return STG_E_FILENOTFOUND;
    case ENOTDIR: return STG_E_PATHNOTFOUND;
    case EACCES:
    case EPERM:
    case EROFS:
    case EISDIR: return STG_E_ACCESSDENIED;
    case EEXIST: return STG_E_FILEALREADYEXISTS;
    case ENOSPC:
    case EDQUOT:
    case EFBIG: return STG_E_MEDIUMFULL;
    case ENOMEM: return STG_E_INSUFFICIENTMEMORY;
    default: return STG_E_WRITEFAULT;
    }
}

Result<std::shared_ptr<ByteStore>> openFileStore(const std::string& path, uint32_t mode) {
    const bool writable = mode & (STGM_WRITE | STGM_READWRITE);
    // STGM_CREATE takes precedence over the access bits, so it selects the creating mode even if
    // neither writing bit is set.
    auto file = File::open(path, mode & STGM_CREATE ? FileMode::create
                                 : writable         ? FileMode::readWrite
                                                    : FileMode::read);
    if (!file) return file.error();
    // A created file is writable through the store for the same reason, even if the mode asks for
    // no write access.
    return std::shared_ptr<ByteStore>(std::make_shared<FileStore>(std::move(*file), writable || mode & STGM_CREATE));
}

std::shared_ptr<ByteStore> memoryStore(std::vector<uint8_t> bytes) {
    return std::make_shared<MemoryStore>(std::move(bytes));
}

std::shared_ptr<ByteStore> viewStore(std::span<const uint8_t> bytes) { return std::make_shared<MemoryStore>(bytes); }
