// Size and time of a file, to notice that it has been written to since.
#pragma once

#include <algorithm>
#include <optional>

#include "platform/base/file.h"

struct FileStamp {
    uint64_t size = 0;
    FILETIME written;
    bool operator==(const FileStamp&) const = default;

    // Whether this can be the other file after it was moved or copied: some disks store times in steps of two seconds.
    bool mayBeMovedFrom(const FileStamp& other) const {
        constexpr uint64_t ticksOfTwoSeconds = 20'000'000;
        const auto [earlier, later] = std::minmax(written.ticks, other.written.ticks);
        return size == other.size && later - earlier < ticksOfTwoSeconds;
    }

    static std::optional<FileStamp> of(const std::string& path) {
        const auto info = fileInfo(path);
        if (!info || info->isFolder()) return std::nullopt;
        return FileStamp{info->size, info->written};
    }
};
