/*
 * Saves a compound document to a path or to an ILockBytes. Both targets get the bytes from
 * writeCompoundFile() and touch the old content only after the whole document has been produced.
 * For a path, a lock on an open descriptor keeps other writers away while the target exists, and a
 * successful save moves that lock to the new file.
 */
#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <utility>

#include "platform/base/file.h"
#include "platform/base/replace_file.h"
#include "platform/objects/compound_document.h"
#include "platform/objects/compound_writer.h"

namespace {

// Prevents other writers from opening the file, in this process and in others.
class WriterLock {
public:
    WriterLock() = default;
    explicit WriterLock(int lockedFile)
        : descriptor(lockedFile) {}
    WriterLock(WriterLock&& other) noexcept
        : descriptor(std::exchange(other.descriptor, -1)) {}
    // Swaps, so the descriptor held before is closed, and its lock given up, when the other object
    // is destroyed.
    WriterLock& operator=(WriterLock&& other) noexcept {
        std::swap(descriptor, other.descriptor);
        return *this;
    }
    ~WriterLock() {
        if (descriptor >= 0) ::close(descriptor);
    }
    // Fails only if flock() reports that the lock is held elsewhere. A file that can't be opened,
    // such as one that doesn't exist yet, counts as free. Call it only while there is no
    // descriptor, since an earlier one wouldn't be closed.
    bool take(const std::string& path) {
        descriptor = ::open(path.c_str(), O_RDONLY | O_CLOEXEC);
        // If the file system doesn't support locks, writing is allowed.
        return descriptor < 0 || flock(descriptor, LOCK_EX | LOCK_NB) == 0 || errno != EWOULDBLOCK;
    }

private:
    int descriptor = -1;
};

class FileTarget : public CompoundTarget {
public:
    FileTarget(std::string path, bool deleteAtEnd)
        : path(std::move(path))
        , deleteAtEnd(deleteAtEnd) {}
    ~FileTarget() override {
        // Runs before the member writerLock is destroyed, so the file is deleted while its lock is
        // still held.
        if (deleteAtEnd) (void)deleteFile(path);
    }
    bool lock() { return writerLock.take(path); }

    HRESULT save(const CompoundNode& root) override {
        auto file = ReplaceFile::open(path);
        if (!file) return storageResult(file.error());
        const HRESULT written = writeCompoundFile(root, [&](std::span<const uint8_t> bytes) {
            auto result = file->write(bytes.data(), bytes.size());
            return result ? S_OK : storageResult(result.error());
        });
        if (FAILED(written)) return written;
        // Locks the new file while it is written, and keeps the lock when it replaces the old one.
        WriterLock next(file->file().duplicate());
        auto done = file->commit();
        if (!done) return storageResult(done.error());
        // Done only after the commit, so that a failed save keeps the lock on the old file. The
        // old descriptor is now in next and is closed on return.
        writerLock = std::move(next);
        return S_OK;
    }
    std::shared_ptr<ByteStore> saved() override { return openFileStore(path, STGM_READ).valueOr(nullptr); }
    std::string name() const override { return path; }

private:
    const std::string path;
    const bool deleteAtEnd;
    WriterLock writerLock;
};

class LockBytesTarget : public CompoundTarget {
public:
    explicit LockBytesTarget(ILockBytes* bytes)
        : bytes(bytes) {}
    HRESULT save(const CompoundNode& root) override {
        // Writes to memory first, so that a failure doesn't leave an incomplete file.
        std::vector<uint8_t> all;
        HRESULT result = writeCompoundFile(root, [&](std::span<const uint8_t> part) {
            all.insert(all.end(), part.begin(), part.end());
            return S_OK;
        });
        // The size is set first, so that nothing of a longer earlier document remains behind the
        // new one.
        if (SUCCEEDED(result)) result = bytes->SetSize(all.size());
        uint32_t written = 0;
        if (SUCCEEDED(result)) result = bytes->WriteAt(0, all.data(), uint32_t(all.size()), &written);
        // A call that succeeds but writes fewer bytes counts as a full medium, and Flush() is then
        // skipped.
        if (SUCCEEDED(result) && written != all.size()) result = STG_E_MEDIUMFULL;
        return SUCCEEDED(result) ? bytes->Flush() : result;
    }
    std::shared_ptr<ByteStore> saved() override { return nullptr; }

private:
    Holder<ILockBytes> bytes;
};
} // namespace

HRESULT lockFileTarget(const std::string& path, bool deleteAtEnd, std::unique_ptr<CompoundTarget>& out) {
    auto target = std::make_unique<FileTarget>(path, deleteAtEnd);
    if (!target->lock()) return STG_E_SHAREVIOLATION;
    out = std::move(target);
    return S_OK;
}

std::unique_ptr<CompoundTarget> lockBytesTarget(ILockBytes* bytes) { return std::make_unique<LockBytesTarget>(bytes); }
