#include "imaging/metadata/file_rewrite.h"

#include "imaging/core/refusals.h"
#include "platform/base/replace_file.h"

void rewriteFile(const std::string& source, const std::string& target,
                 const std::function<void(ByteStream& from, ByteStream& to)>& write) {
    auto from = std::make_unique<FileStream>(source);
    if (from->size() == 0) throw KxlError::damaged;
    Result<ReplaceFile> replacement = ReplaceFile::open(target);
    if (!replacement) throwRefused(KxlError::cannotOpen, replacement.error());
    FileStream to(replacement->file());
    write(*from, to);
    to.settle();
    from.reset(); // ends the read access, since the host's lock for writing waits for all readers
    const FileAccess access(FileAccess::write);
    if (!isDone(replacement->commit())) throw KxlError::write;
}
