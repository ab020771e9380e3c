#include "imaging/core/file_moves.h"

#include <vector>

#include "imaging/core/refusals.h"
#include "platform/base/path.h"
#include "platform/base/replace_file.h"
#include "platform/shell/file_operation.h"

namespace {
bool replaceByCopy(const char* from, const char* to) {
    Result<File> source = File::open(from);
    Result<ReplaceFile> target = ReplaceFile::open(to);
    if (!source || !target) return isDone(source ? target.error() : source.error());
    std::vector<uint8_t> buffer(1 << 20);
    for (;;) {
        const Result<size_t> count = source->read(buffer.data(), buffer.size());
        if (!count) return false;
        if (*count == 0) break;
        if (!isDone(target->write(buffer.data(), *count))) return false;
    }
    return isDone(target->commit()) && KblTransferFileTime(from, to);
}

// The volume takes both spellings for one file, so the new one comes by way of a free name.
bool respell(const std::string& from, const std::string& to) {
    const std::string between = to + ".renamed";
    if (!moveFile(from, between)) return false;
    if (moveFile(between, to)) return true;
    (void)moveFile(between, from);
    return false;
}
} // namespace

int KMoveFile(const char* from, const char* to, int) {
    return kxlExported([&] {
        if (!from || !to) return 0;
        if (!fileExists(to)) return isDone(moveFile(from, to)) ? 1 : 0;
        if (isOtherSpelling(from, to)) return respell(from, to) ? 1 : 0;
        if (path::sameFile(from, to)) return 1;
        return replaceByCopy(from, to) && deleteFile(from) ? 1 : 0;
    });
}

int KblTransferFileTime(const char* from, const char* to) {
    return kxlExported([&] {
        if (!from || !to) return 0;
        const Result<FileInfo> info = fileInfo(from);
        return info && fileExists(to) && setFileTimes(to, info->written) ? 1 : 0;
    });
}
