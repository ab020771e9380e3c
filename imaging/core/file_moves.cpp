#include "imaging/core/file_moves.h"

#include "imaging/core/refusals.h"
#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/shell/file_operation.h"

namespace {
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
        return isDone(copyFile(from, to, Existing::replace)) && isDone(deleteFile(from)) ? 1 : 0;
    });
}

int KblTransferFileTime(const char* from, const char* to) {
    return kxlExported([&] {
        if (!from || !to) return 0;
        const Result<FileInfo> info = fileInfo(from);
        return info && fileExists(to) && setFileTimes(to, info->written) ? 1 : 0;
    });
}
