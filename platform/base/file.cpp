/*
 * Wraps a system descriptor in an object that owns it, and reads whole files into memory through
 * that object. Opening yields the descriptor, moving hands it over, and closing or destruction
 * gives it back; -1 means that there is none. Reads and writes repeat the system call until the
 * requested count is reached, the file ends or an error occurs. Failures that are reported become
 * an Error with the system's code and a text that names the path.
 */
#include "platform/base/file.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <cstring>

#include "platform/base/file_attributes.h"
#include "platform/base/numbers.h"
#include "platform/base/text.h"

Error systemError(std::string_view doing, std::string_view path, int code) {
    return {code,
            std::string("Can't ").append(doing).append(" \"").append(displayText(path)) + "\": " + strerror(code)};
}

Result<File> File::open(const std::string& path, FileMode mode) {
    // Indexed by FileMode, so the order must match the enum.
    static constexpr int flags[] = {O_RDONLY, O_RDWR, O_WRONLY | O_CREAT | O_APPEND, O_RDWR | O_CREAT | O_TRUNC,
                                    O_RDWR | O_CREAT | O_EXCL};
    // The system doesn't enforce the read-only mark in the extended attribute, so it is checked
    // before opening. createNew is left out: an existing file then gives EEXIST, not EACCES.
    bool changes = mode != FileMode::read && mode != FileMode::createNew;
    if (changes && isMarkedReadOnly(path)) return systemError("write", path, EACCES);
    File file;
    file.name = path;
    // O_NONBLOCK: otherwise opening a pipe would wait until a program opens its other end.
    file.descriptor = ::open(path.c_str(), flags[int(mode)] | O_CLOEXEC | O_NONBLOCK, 0666);
    if (file.descriptor < 0) return systemError("open", path, errno);
    struct stat status;
    // The system lets a folder be opened for reading, so it is refused here; the destructor closes
    // the descriptor.
    if (fstat(file.descriptor, &status) == 0 && S_ISDIR(status.st_mode)) return systemError("open", path, EISDIR);
    return file;
}

File::File(File&& other) noexcept
    : descriptor(std::exchange(other.descriptor, -1))
    , name(std::exchange(other.name, {})) {}

// After the swap, the other object holds the file that was open here and closes it when destroyed.
File& File::operator=(File&& other) noexcept {
    std::swap(descriptor, other.descriptor);
    std::swap(name, other.name);
    return *this;
}

File::~File() {
    if (descriptor >= 0) ::close(descriptor);
}

// Takes errno as it is, so call it directly after the failed system call.
Error File::error(const char* doing) const { return systemError(doing, name, errno); }

Result<size_t> File::read(void* buffer, size_t count) {
    size_t done = 0;
    while (done < count) {
        ssize_t part = ::read(descriptor, static_cast<char*>(buffer) + done, count - done);
        if (part < 0 && errno == EINTR) continue;
        if (part < 0) return error("read");
        if (part == 0) break;
        done += size_t(part);
    }
    return done;
}

Result<void> File::write(const void* bytes, size_t count) {
    // The system may take only part of the bytes. After an error, those already written remain in
    // the file.
    for (size_t done = 0; done < count;) {
        ssize_t part = ::write(descriptor, static_cast<const char*>(bytes) + done, count - done);
        if (part < 0 && errno == EINTR) continue;
        if (part < 0) return error("write");
        done += size_t(part);
    }
    return {};
}

Result<uint64_t> File::seek(int64_t move, SeekFrom from) {
    static constexpr int origins[] = {SEEK_SET, SEEK_CUR, SEEK_END};
    off_t position = lseek(descriptor, move, origins[int(from)]);
    if (position < 0) return error("seek in");
    return uint64_t(position);
}

Result<uint64_t> File::size() const {
    struct stat status;
    if (fstat(descriptor, &status) != 0) return error("read the size of");
    return uint64_t(status.st_size);
}

Result<void> File::setSize(uint64_t size) {
    if (ftruncate(descriptor, off_t(size)) != 0) return error("change the size of");
    return {};
}

// The new descriptor shares its position with this one, so reading or seeking through either moves
// both.
int File::duplicate() const { return fcntl(descriptor, F_DUPFD_CLOEXEC, 0); }

Result<void> File::sync() {
    // Some file systems don't support fsync; there, a successful write has to do.
    if (fsync(descriptor) != 0 && errno != EINVAL && errno != ENOTSUP) return error("write");
    return {};
}

// Offset and length 0 mean the whole file. This doesn't write metadata, so it can't replace
// sync().
void File::startSync() { (void)sync_file_range(descriptor, 0, 0, SYNC_FILE_RANGE_WRITE); }

// Only pages already written to the disk can be dropped, so changed data needs sync() first.
void File::dropCache() const { posix_fadvise(descriptor, 0, 0, POSIX_FADV_DONTNEED); }

Result<void> File::close() {
    // Forgotten before closing, since Linux frees the number even if close() fails; closing it
    // again could hit another file.
    int closing = std::exchange(descriptor, -1);
    if (closing >= 0 && ::close(closing) != 0 && errno != EINTR) return error("write");
    return {};
}

namespace {
template <typename Bytes>
bool tryReserve(Bytes& bytes, size_t size) {
    try {
        bytes.reserve(size);
        return true;
    } catch (const std::exception&) {
        return false;
    }
}

template <typename Bytes>
Result<Bytes> readWhole(const std::string& path, uint64_t limit) {
    auto file = File::open(path);
    if (!file) return file.error();
    auto size = file->size();
    if (!size) return size.error();
    Bytes bytes;
    // The extra byte makes the last read fall short: 1000 bytes are read with room for 1001, which
    // ends the loop at once. It also reveals a file that exceeds the limit.
    const size_t expected = size_t(std::min(*size, limit)) + 1;
    if (!tryReserve(bytes, expected)) return systemError("read", path, ENOMEM);
    // The vector grows in small steps, since growing fills memory with zeros, which should still be in the processor's
    // cache when the file is read into it. Files in /proc report size 0 although they have content, so read until
    // nothing more comes.
    constexpr size_t piece = 1 << 18, furtherPiece = 1 << 16;
    for (;;) {
        const size_t before = bytes.size();
        // With 300,000 bytes, the rooms are 262,144 and 37,857; the second read gets 37,856 and
        // ends the loop.
        const size_t room = before < expected ? std::min(expected - before, piece) : furtherPiece;
        if (!tryResize(bytes, before + room)) return systemError("read", path, ENOMEM);
        auto count = file->read(bytes.data() + before, room);
        if (!count) return count.error();
        bytes.resize(before + *count);
        // Checked before the short read returns, so that the last piece can't exceed the limit
        // unnoticed.
        if (bytes.size() > limit) return systemError("read", path, EFBIG);
        if (*count < room) return bytes;
    }
}
} // namespace

Result<std::vector<uint8_t>> readFile(const std::string& path, uint64_t limit) {
    return readWhole<std::vector<uint8_t>>(path, limit);
}

Result<std::string> readTextFile(const std::string& path, uint64_t limit) {
    return readWhole<std::string>(path, limit);
}
