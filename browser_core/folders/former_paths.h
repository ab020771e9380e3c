// Remembers the previous paths of files that the program has renamed, so that folders recognise them. Can be called on
// any thread.
#pragma once

#include <optional>
#include <string>

// To be called before the new name exists on the disk.
void rememberRenaming(const std::string& from, const std::string& to);
std::optional<std::string> formerPath(const std::string& path); // nothing if the file wasn't renamed
std::optional<std::string> laterPath(const std::string& path);  // where the file is that had this path before

// Calls isWanted() with the previous paths of the file, the latest first, until it returns true.
template <typename IsWanted>
void searchFormerPaths(const std::string& path, IsWanted isWanted) {
    constexpr int mostRenamings = 20; // limits the search, since files may have swapped their names
    auto former = formerPath(path);
    for (int i = 0; former && i < mostRenamings && !isWanted(*former); ++i)
        former = formerPath(*former);
}
