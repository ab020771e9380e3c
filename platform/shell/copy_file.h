// Copies single files, and what links and folders have of their own. The copy of a file gets its name only by commit(),
// so nothing is left if it is destroyed before. It never replaces another file.
#pragma once

#include <sys/stat.h>

#include <functional>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "platform/base/replace_file.h"

struct FileWay {
    std::string source, target;
};

// Then a copy may lack a part if the file is still open. Other programs pause for a minute when their network does, but
// databases stay open for hours, and copies of them are wanted.
bool wasJustWritten(const std::string& file);

// Calls `hear` for each piece that was copied, with its size. If that returns false, the copy stops. With `startsSync`,
// the disk writes each piece at once, so that syncVolumeOf() takes less time afterwards.
Result<ReplaceFile> prepareCopy(const FileWay& way, std::span<char> buffer, bool startsSync,
                                const std::function<bool(uint64_t bytes)>& hear);

struct PreparedCopy {
    struct stat original;
    ReplaceFile file;
};
// Copies several files at once, because creating small files takes longer than writing them. The result is empty for
// folders, links, large files, those that another program is still writing, and after errors.
std::vector<std::optional<PreparedCopy>> prepareSmallCopies(std::span<const FileWay> ways, bool startsSync);

Result<void> copyLink(const std::string& source, const struct stat& status, const std::string& target);
// Copies a folder's own attributes. That comes last, because adding files changes its times.
void finishFolder(const std::string& source, const struct stat& status, const std::string& target);
