// Copies of single files. A copy has no name before it is committed, so until then it can vanish without a trace; it
// never takes the name of another file.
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

// Hears of each piece that fills the buffer; an answer of false stops.
Result<ReplaceFile> prepareCopy(const FileWay& way, std::span<char> buffer,
                                const std::function<bool(uint64_t bytes)>& hear);

struct PreparedCopy {
    struct stat original;
    ReplaceFile file;
};
// Several at once, since a volume takes longer to create small files than to fill them. Nothing stands for folders,
// links, large files and whatever failed.
std::vector<std::optional<PreparedCopy>> prepareSmallCopies(std::span<const FileWay> ways);
