#include "imaging/metadata/file_rewrite.h"

#include "imaging/core/refusals.h"
#include "imaging/metadata/text_description.h"
#include "platform/base/other_writers.h"
#include "platform/base/path.h"
#include "platform/base/replace_file.h"
#include "platform/base/time.h"

static Result<void> mayReplace(const std::string& path, const std::optional<FileStamp>& whenRead) {
    if (FileStamp::of(path) != whenRead) return changedMeanwhile(path);
    // Pictures are often turned twice in a row, and on NTFS disks all files may belong to another user.
    if (isBeingWritten(path, OthersFiles::Trusted)) return stillBeingWritten(path);
    return {};
}

// Two seconds are added to the old time, because backups notice a change by size and time, and some disks store times
// in steps of two seconds. The fraction differs each time, since previews are found by name, size and time: two copies,
// one rotated left and one right, often have the same size. It grows for an hour, so that pictures of the same second
// that are changed together keep their order.
std::optional<FILETIME> timeAfterChange(const std::string& picture) {
    constexpr uint64_t second = 10'000'000, secondsOfHour = 3600;
    const auto file = FileStamp::of(picture);
    KblImageTextDescription told;
    if (file) KblDetectImageExtensions(picture.c_str(), nullptr, nullptr, nullptr, &told);
    if (!file || told.timeTaken.ticks) return {};
    return FILETIME{file->written.ticks + 2 * second + currentFileTime().ticks / secondsOfHour % second};
}

void rewriteFile(const std::string& source, const std::string& target,
                 const std::function<void(ByteStream& from, ByteStream& to)>& write,
                 std::optional<FileStamp> whenRead) {
    if (!whenRead) whenRead = FileStamp::of(source);
    auto from = std::make_unique<FileStream>(source);
    if (from->size() == 0) throw KxlError::damaged;
    Result<ReplaceFile> replacement = ReplaceFile::open(target);
    if (!replacement) throwRefused(KxlError::cannotOpen, replacement.error());
    FileStream to(replacement->readableFile());
    write(*from, to);
    to.settle();
    const auto time = path::sameFile(source, target) ? timeAfterChange(source) : std::nullopt;
    if (time) (void)setFileTimes(replacement->temporaryPath(), *time); // early, since folders may be sorted by date
    from.reset(); // ends the read access, since the host's lock for writing waits for all readers
    const FileAccess access(FileAccess::write);
    if (path::sameFile(source, target))
        if (const auto may = mayReplace(target, whenRead); !may) throwRefused(KxlError::write, may.error());
    if (!isDone(replacement->commit())) throw KxlError::write;
    if (time) (void)setFileTimes(target, *time); // again, since a Samba server dates a file when it is closed
}
