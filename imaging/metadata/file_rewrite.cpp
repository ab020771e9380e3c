#include "imaging/metadata/file_rewrite.h"

#include "imaging/core/refusals.h"
#include "platform/base/other_writers.h"
#include "platform/base/path.h"
#include "platform/base/replace_file.h"

static Result<void> mayReplace(const std::string& path, const std::optional<FileStamp>& whenRead) {
    if (FileStamp::of(path) != whenRead) return changedMeanwhile(path);
    if (isBeingWritten(path)) return stillBeingWritten(path);
    return {};
}

void rewriteFile(const std::string& source, const std::string& target,
                 const std::function<void(ByteStream& from, ByteStream& to)>& write,
                 std::optional<FileStamp> whenRead) {
    if (!whenRead) whenRead = FileStamp::of(source);
    auto from = std::make_unique<FileStream>(source);
    if (from->size() == 0) throw KxlError::damaged;
    Result<ReplaceFile> replacement = ReplaceFile::open(target);
    if (!replacement) throwRefused(KxlError::cannotOpen, replacement.error());
    FileStream to(replacement->file());
    write(*from, to);
    to.settle();
    from.reset(); // ends the read access, since the host's lock for writing waits for all readers
    const FileAccess access(FileAccess::write);
    if (path::sameFile(source, target))
        if (const auto may = mayReplace(target, whenRead); !may) throwRefused(KxlError::write, may.error());
    if (!isDone(replacement->commit())) throw KxlError::write;
}
