// The identity of a file on its disk, independent of the path that leads to it.
#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>

struct FileIdentity {
    uint64_t volume = 0, number = 0;
    bool operator==(const FileIdentity&) const = default;
};

template <>
struct std::hash<FileIdentity> {
    size_t operator()(const FileIdentity& file) const { return size_t(file.number * 31 + file.volume); }
};

// Follows symbolic links. Empty if the file is missing.
#pragma GCC visibility push(default)
std::optional<FileIdentity> identityOf(const std::string& path);
#pragma GCC visibility pop
