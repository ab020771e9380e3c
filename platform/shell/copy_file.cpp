/*
 * Copies the data of files, the text of links and the attributes of folders. prepareCopy() fills a
 * new file through the caller's buffer and hands it back uncommitted, so the caller decides
 * whether it gets its name. prepareSmallCopies() does this on several threads and leaves an empty
 * place for each file that it doesn't handle. copyLink() and finishFolder() take times from a
 * status that the caller has read earlier.
 */
#include "platform/shell/copy_file.h"

#include <fcntl.h>
#include <unistd.h>

#include <cerrno>
#include <climits>
#include <memory>

#include "platform/base/file_attributes.h"
#include "platform/base/other_writers.h"
#include "platform/base/parallel.h"
#include "platform/shell/folder_tree.h"

// A file without a status counts as not just written, one with a time in the future as just
// written.
bool wasJustWritten(const std::string& file) {
    constexpr time_t longestPause = 120;
    const auto now = fileStatus(file);
    return now && time(nullptr) - now->st_mtim.tv_sec < longestPause;
}

Result<ReplaceFile> prepareCopy(const FileWay& way, std::span<char> buffer, bool startsSync,
                                const std::function<bool(uint64_t bytes)>& hear) {
    auto from = File::open(way.source);
    if (!from) return from.error();
    auto to = ReplaceFile::openCopy(*from, way.target, Existing::keep);
    if (!to) return to;
    to->skipSync(); // KeptOriginals calls syncVolumeOf() once for all files
    // A short read ends the loop: with a buffer of 256 KB, 600 KB are read as 256, 256 and 88. The
    // buffer must not be empty, or the loop wouldn't end.
    for (size_t count = buffer.size(); count == buffer.size();) {
        auto read = from->read(buffer.data(), buffer.size());
        if (!read) return read.error();
        if (auto written = to->write(buffer.data(), *read); !written) return written.error();
        if (startsSync) to->file().startSync();
        count = *read;
        if (!hear(count)) return Error{ECANCELED, "Stopped"};
    }
    to->keepOf(*from);
    return to;
}

std::vector<std::optional<PreparedCopy>> prepareSmallCopies(std::span<const FileWay> ways, bool startsSync) {
    constexpr size_t room = 256 << 10;
    std::vector<std::optional<PreparedCopy>> copies(ways.size());
    inParallel(int(ways.size()), threadsFor(ways.size(), 32), [&](int from, int to) {
        const auto buffer = std::make_unique_for_overwrite<char[]>(room);
        for (size_t i = size_t(from); i < size_t(to); ++i) {
            const auto status = fileStatus(ways[i].source);
            if (!status || !S_ISREG(status->st_mode) || status->st_size >= off_t(room)) continue;
            auto copy = prepareCopy(ways[i], {buffer.get(), room}, startsSync, [](uint64_t) { return true; });
            // Checked after copying, so that a program that began to write meanwhile is noticed
            // too. The rejected copy is destroyed without commit().
            if (!copy || (wasJustWritten(ways[i].source) && isBeingWritten(ways[i].source))) continue;
            // Each thread writes only to its own indexes, so no lock is needed.
            copies[i] = PreparedCopy{*status, std::move(*copy)};
        }
    });
    return copies;
}

Result<void> copyLink(const std::string& source, const struct stat& status, const std::string& target) {
    std::string text(PATH_MAX, '\0');
    ssize_t length = readlink(source.c_str(), text.data(), text.size());
    if (length < 0) return systemError("read the link", source, errno);
    text.resize(size_t(length));
    if (symlink(text.c_str(), target.c_str()) != 0) {
        const bool knowsNone = errno == EPERM || errno == EOPNOTSUPP; // EPERM: the volume doesn't support links
        return systemError("make", target, knowsNone ? ENOSYS : errno);
    }
    timespec times[] = {status.st_atim, status.st_mtim};
    // Sets the times of the link itself, not of the file it leads to.
    utimensat(AT_FDCWD, target.c_str(), times, AT_SYMLINK_NOFOLLOW);
    return {};
}

void finishFolder(const std::string& source, const struct stat& status, const std::string& target) {
    int from = open(source.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    int to = open(target.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (from >= 0 && to >= 0) {
        copyExtendedAttributes(from, to);
        copyPermissions(from, to);
        timespec times[] = {status.st_atim, status.st_mtim};
        futimens(to, times);
    }
    if (from >= 0) close(from);
    if (to >= 0) close(to);
}
