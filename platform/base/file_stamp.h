// Size and time of a file, to notice that it has been written to since.
#pragma once

#include <optional>

#include "platform/base/file.h"

struct FileStamp {
    uint64_t size = 0;
    FILETIME written;
    bool operator==(const FileStamp&) const = default;

    static std::optional<FileStamp> of(const std::string& path) {
        const auto info = fileInfo(path);
        if (!info || info->isFolder()) return std::nullopt;
        return FileStamp{info->size, info->written};
    }
};
