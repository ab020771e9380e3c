// What files were called before the program gave them other names, so that folders know them again. From any thread.
#pragma once

#include <optional>
#include <string>

void rememberRenaming(const std::string& from, const std::string& to); // before anybody can see the new name
std::optional<std::string> formerPath(const std::string& path);        // null: it has always been called so

// Calls back for the file's earlier paths, the latest first, until it gives true.
template <typename IsWanted>
void searchFormerPaths(const std::string& path, IsWanted isWanted) {
    constexpr int mostRenamings = 20; // since the last look at the folder
    auto former = formerPath(path);
    for (int i = 0; former && i < mostRenamings && !isWanted(*former); ++i)
        former = formerPath(*former);
}
