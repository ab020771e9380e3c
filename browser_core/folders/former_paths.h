// Remembers the previous paths of files that the program has renamed, so that folders recognise them. Can be called on
// any thread.
#pragma once

#include <optional>
#include <string>

// To be called before the new name exists on the disk.
void rememberRenaming(const std::string& from, const std::string& to);
std::optional<std::string> formerPath(const std::string& path); // nothing if the file wasn't renamed
std::optional<std::string> laterPath(const std::string& path);  // where the file is that had this path before

// Calls isWanted() with the other paths of the file, beginning with the nearest, until it returns true.
template <typename IsWanted>
void searchPaths(std::optional<std::string> (*next)(const std::string&), const std::string& path, IsWanted isWanted) {
    constexpr int mostRenamings = 20; // limits the search, since files may have swapped their names
    auto other = next(path);
    for (int i = 0; other && i < mostRenamings && !isWanted(*other); ++i)
        other = next(*other);
}
template <typename IsWanted>
void searchFormerPaths(const std::string& path, IsWanted isWanted) {
    searchPaths(formerPath, path, isWanted);
}
template <typename IsWanted>
void searchLaterPaths(const std::string& path, IsWanted isWanted) {
    searchPaths(laterPath, path, isWanted);
}
