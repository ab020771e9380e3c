#include "platform/base/replace_file.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <chrono>
#include <climits>
#include <thread>

#include "platform/base/file_attributes.h"
#include "platform/base/file_stamp.h"
#include "platform/base/given_up_link.h"
#include "platform/base/other_writers.h"
#include "platform/base/partial_files.h"
#include "platform/base/path.h"
#include "platform/base/text.h"
#include "platform/base/time.h"

namespace {
constexpr const char* ownDescriptors = "/proc/self/fd/";

// Resolves symbolic links to the file that they lead to, which need not exist yet.
Result<std::string> resolveLinks(std::string file) {
    for (int links = 0; links < 40; ++links) {
        char buffer[PATH_MAX];
        ssize_t length = readlink(file.c_str(), buffer, sizeof buffer);
        if (length < 0) return file;
        file = path::join(path::parent(file), std::string_view(buffer, size_t(length)));
    }
    return systemError("open", file, ELOOP);
}

void syncFolder(const std::string& folder) {
    int descriptor = ::open(folder.empty() ? "." : folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (descriptor < 0) return;
    fsync(descriptor); // errors are ignored: the content is on the disk already, only the new name may not be
    ::close(descriptor);
}
} // namespace

Result<void> removeMoved(const std::string& from, const std::string& to) {
    if (unlink(from.c_str()) == 0) return {};
    const int code = errno;
    struct stat status;
    // The old file is gone although deleting it failed: another program has deleted it, or a server did so and its
    // answer was lost. The new file is the only one left, so keep it.
    if (lstat(from.c_str(), &status) != 0) return {};
    unlink(to.c_str());
    return systemError("move", from, code);
}

Result<void> renameWithoutReplacing(const std::string& from, const std::string& to) {
    if (renameat2(AT_FDCWD, from.c_str(), AT_FDCWD, to.c_str(), RENAME_NOREPLACE) == 0) return {};
    if (errno != EINVAL && errno != ENOSYS) return systemError("make", to, errno);
    // File systems without RENAME_NOREPLACE: link() doesn't replace an existing file, either.
    if (link(from.c_str(), to.c_str()) == 0) return removeMoved(from, to);
    struct stat status;
    if (errno == EEXIST || lstat(to.c_str(), &status) == 0) return systemError("make", to, EEXIST);
    // While a Samba server waits to delete a file that another computer has open, the desktop's mount gives EINVAL for
    // its name. ::rename() could delete both files then.
    if (errno != ENOENT) return systemError("make", to, errno);
    if (::rename(from.c_str(), to.c_str()) != 0) return systemError("make", to, errno);
    return {};
}

Result<void> renameReplacing(const std::string& from, const std::string& to) {
    if (::rename(from.c_str(), to.c_str()) == 0) return {};
    const int refusal = errno;
    if (refusal != EEXIST && refusal != EINVAL) return systemError("write", to, refusal);
    // Without an old file, the disk refuses the name itself: on NTFS disks, no file can be called "con.jpg".
    struct stat status;
    if (refusal == EINVAL && lstat(to.c_str(), &status) != 0 && errno == ENOENT)
        return renameWithoutReplacing(from, to);
    // The desktop's Samba mounts delete the old file first. While another computer has that open, often only for a
    // moment, the server either refuses, and the old file stays, or deletes it when it is closed there. Until then it
    // can't be opened, and its name gives EINVAL. Only a file that stays may meet another ::rename(). Since each call
    // may begin the deletion, the file is opened after the last one, too: giving up would lose both files then.
    using namespace std::chrono;
    const auto old = FileStamp::of(to);
    for (const auto end = steady_clock::now() + seconds(2);; std::this_thread::sleep_for(milliseconds(50))) {
        const bool opens = bool(File::open(to));
        const auto kept = opens ? FileStamp::of(to) : std::nullopt; // the file may have vanished since
        // Another computer has saved its own version meanwhile, which mustn't be lost.
        if (kept && kept != old) return changedMeanwhile(to);
        if (!kept && renameWithoutReplacing(from, to)) return {};
        if (steady_clock::now() >= end)
            return kept ? systemError("write", to, EBUSY)
                        : Error{ETXTBSY, "another computer has the old file open, which goes when it is closed there"};
        if (kept && ::rename(from.c_str(), to.c_str()) == 0) return {};
    }
}

Result<ReplaceFile> ReplaceFile::open(const std::string& target, Existing existing) {
    return create(target, existing, 0666, GivenUpLink::isAt(target) ? Link::replaced : Link::followed);
}

Result<ReplaceFile> ReplaceFile::openInPlaceOf(const std::string& other) {
    return create(other, Existing::replace, 0666, Link::replaced);
}

Result<ReplaceFile> ReplaceFile::openPrivate(const std::string& target) {
    auto replacement = create(target, Existing::replace, 0600);
    if (replacement) fchmod(replacement->temporary.descriptor, 0600);
    return replacement;
}

// Private from the start, so that no other user can read a private file while it is being copied.
Result<ReplaceFile> ReplaceFile::openCopy(const File& source, const std::string& target, Existing existing) {
    struct stat status = {};
    fstat(source.descriptor, &status);
    const unsigned mode = hasPermissions(source.descriptor, status.st_mode) ? 0600 : 0666;
    auto nameless = existing == Existing::keep ? createNameless(target, mode) : std::nullopt;
    auto copy = nameless ? std::move(*nameless) : create(target, existing, mode, Link::replaced);
    if (!copy) return copy;
    if (!copy->isNameless) copyPermissions(source.descriptor, copy->temporary.descriptor);
    copy->sourceSize = uint64_t(status.st_size);
    return copy;
}

// A nameless file vanishes if its writer dies, and is cheaper than renaming. Many file systems don't support it.
std::optional<ReplaceFile> ReplaceFile::createNameless(const std::string& target, unsigned mode) {
    static const bool canBeNamed = access(ownDescriptors, X_OK) == 0;
    struct stat status;
    if (!canBeNamed || lstat(target.c_str(), &status) == 0) return {};
    const std::string folder = path::parent(target);
    removeLeftPartials(folder);
    ReplaceFile made;
    made.temporary.descriptor = ::open(folder.empty() ? "." : folder.c_str(), O_RDWR | O_TMPFILE | O_CLOEXEC, mode);
    if (made.temporary.descriptor < 0) return {};
    made.temporary.name = made.target = target;
    made.existing = Existing::keep;
    made.isNameless = true;
    return made;
}

Result<ReplaceFile> ReplaceFile::create(const std::string& target, Existing existing, unsigned newMode, Link link) {
    struct stat status;
    // lstat, since a symbolic link without a target takes the name, too.
    if (existing == Existing::keep && lstat(target.c_str(), &status) == 0) return systemError("make", target, EEXIST);
    const bool goesItself = link == Link::replaced && lstat(target.c_str(), &status) == 0 && S_ISLNK(status.st_mode);
    auto resolved = goesItself ? target : resolveLinks(target);
    if (!resolved) return resolved.error();
    const bool exists = !goesItself && stat(resolved->c_str(), &status) == 0;
    if (exists && !S_ISREG(status.st_mode))
        return systemError("write", target, S_ISDIR(status.st_mode) ? EISDIR : EINVAL);
    if (exists && isMarkedReadOnly(*resolved)) return systemError("write", target, EACCES);
    if (exists && access(resolved->c_str(), W_OK) != 0) return systemError("write", target, errno);

    ReplaceFile replacement;
    replacement.target = *resolved;
    replacement.existing = existing;
    File& file = replacement.temporary;
    removeLeftPartials(path::parent(*resolved));
    do {
        file.name = partialName(*resolved);
        file.descriptor = ::open(file.name.c_str(), O_RDWR | O_CREAT | O_EXCL | O_CLOEXEC, exists ? 0600 : newMode);
    } while (file.descriptor < 0 && errno == EEXIST);
    if (file.descriptor < 0) return systemError("write", target, errno);
    lockPartial(file.descriptor);
    if (exists) {
        bool owned = fchown(file.descriptor, status.st_uid, status.st_gid) == 0 ||
                     fchown(file.descriptor, uid_t(-1), status.st_gid) == 0;
        // If the group can't be kept, its permissions would go to a group that never had them, so they are dropped.
        // Those of all users stay.
        const mode_t kept = owned ? 0777 : 0707 | (status.st_mode & 7) << 3;
        fchmod(file.descriptor, status.st_mode & kept);
        File old;
        old.descriptor = ::open(resolved->c_str(), O_RDONLY | O_CLOEXEC);
        if (old.descriptor >= 0) copyExtendedAttributes(old.descriptor, file.descriptor);
    }
    return replacement;
}

ReplaceFile& ReplaceFile::operator=(ReplaceFile&& other) noexcept {
    std::swap(temporary, other.temporary);
    std::swap(atTarget, other.atTarget);
    std::swap(target, other.target);
    std::swap(existing, other.existing);
    std::swap(syncs, other.syncs);
    std::swap(isNameless, other.isNameless);
    std::swap(sourceSize, other.sourceSize);
    std::swap(lateWritten, other.lateWritten);
    std::swap(lateAccessed, other.lateAccessed);
    std::swap(written, other.written);
    return *this;
}

ReplaceFile::~ReplaceFile() { cancel(); }

Result<void> ReplaceFile::write(const void* bytes, size_t count) {
    if (written) written = temporary.write(bytes, count);
    return written;
}

// If that disk has little room, callers write to the mount, which is enough for most formats.
File& ReplaceFile::readableFile() {
    constexpr const char* folder = "/var/tmp"; // never kept in memory, unlike /tmp
    constexpr uint64_t enough = 1 << 30;       // for nearly all pictures
    if (atTarget.isOpen() || desktopMount(temporary.descriptor).empty()) return temporary;
    if (diskSpace(folder).valueOr({}).free < enough) return temporary;
    const int aside = ::open(folder, O_RDWR | O_TMPFILE | O_EXCL | O_CLOEXEC, 0600);
    if (aside < 0) return temporary;
    atTarget.name = temporary.name;
    atTarget.descriptor = std::exchange(temporary.descriptor, aside);
    return temporary;
}

Result<void> ReplaceFile::sendOver() {
    File aside = std::exchange(temporary, std::exchange(atTarget, {}));
    std::vector<char> buffer(1 << 20);
    if (auto begun = aside.seek(0); !begun) return begun.error();
    for (;;) {
        const auto count = aside.read(buffer.data(), buffer.size());
        if (!count) return count.error();
        if (auto sent = temporary.write(buffer.data(), *count); !sent) return sent;
        if (*count < buffer.size()) return {};
    }
}

void ReplaceFile::keepOf(const File& source) {
    // If the connection to a WebDAV server breaks, the file seems to end there. Files may grow meanwhile.
    if (written && temporary.seek(0, SeekFrom::current).valueOr(0) < sourceSize)
        written = systemError("read", source.path(), EIO);
    struct stat status;
    if (fstat(source.descriptor, &status) != 0) return;
    copyExtendedAttributes(source.descriptor, temporary.descriptor);
    copyPermissions(source.descriptor, temporary.descriptor);
    const timespec times[] = {status.st_atim, status.st_mtim};
    // A Samba server dates a file when it is closed, which the desktop's mount does at some time after close().
    if (desktopMount(temporary.descriptor) != "smb-share") return (void)futimens(temporary.descriptor, times);
    lateAccessed = fromTimespec(status.st_atim);
    lateWritten = fromTimespec(status.st_mtim);
}

void ReplaceFile::cancel() {
    if (temporary.name.empty()) return;
    const std::string left = isNameless ? "" : temporary.name;
    (void)temporary.setSize(0); // frees the blocks before closing, which might still write to them
    temporary = File();         // closed first, since open files can't be deleted on a full NTFS disk
    atTarget = File();
    if (!left.empty()) unlink(left.c_str());
}

Result<void> ReplaceFile::commit() {
    if (temporary.name.empty()) return Error{EBADF, "The file was already written"};
    Result<void> result = written;
    if (result && atTarget.isOpen()) result = sendOver();
    if (result && syncs) result = temporary.sync();
    const bool hasOtherName = !isNameless;
    if (result && isNameless) result = giveName();
    if (result) result = temporary.close();
    if (result && hasOtherName) result = rename();
    // A full WebDAV server drops the file when it is closed, and only renaming fails. If the file is still there,
    // another computer has deleted or replaced the old one in this moment.
    if (!result && result.error().code == ENOENT && folderExists(path::parent(target)) && !File::open(temporary.name))
        result = Error{EREMOTEIO, "the server hasn't taken it. Perhaps it is full"};
    if (!result) {
        cancel();
        return result;
    }
    temporary = File();
    if (lateWritten.ticks) (void)setFileTimes(target, lateWritten, lateAccessed);
    if (syncs) syncFolder(path::parent(target));
    return {};
}

Result<void> ReplaceFile::giveName() {
    const std::string file = ownDescriptors + std::to_string(temporary.descriptor);
    if (linkat(AT_FDCWD, file.c_str(), AT_FDCWD, target.c_str(), AT_SYMLINK_FOLLOW) != 0)
        return systemError("make", target, errno);
    isNameless = false;
    return {};
}

Result<void> ReplaceFile::rename() {
    if (existing == Existing::keep) return renameWithoutReplacing(temporary.name, target);
    const auto renamed = renameReplacing(temporary.name, target);
    return renamed || renamed.error().code != ETXTBSY ? renamed : takeFreeName(renamed.error());
}

// Otherwise both files would be lost.
Error ReplaceFile::takeFreeName(const Error& refusal) {
    const std::string start = path::withExtension(target, "") + " (", end = ")" + path::extension(target);
    for (int number = 1;; ++number) {
        const std::string name = start + std::to_string(number) + end;
        const auto renamed = renameWithoutReplacing(temporary.name, name);
        if (renamed)
            return {refusal.code,
                    refusal.text + ". The new one is called \"" + displayText(path::fileName(name)) + "\""};
        if (renamed.error().code != EEXIST) return renamed.error();
    }
}

Result<void> replaceFile(const std::string& target, std::string_view content) {
    auto file = ReplaceFile::open(target);
    if (!file) return file.error();
    if (auto written = file->write(content); !written) return written;
    return file->commit();
}
