#include "browser_core/folders/former_paths.h"

#include <mutex>
#include <unordered_map>

namespace {
std::mutex lock;
using Paths = std::unordered_map<std::string, std::string>;
Paths formerPaths; // by the new path
Paths laterPaths;  // by the previous path

std::optional<std::string> find(const Paths& paths, const std::string& path) {
    const std::lock_guard guard(lock);
    const auto found = paths.find(path);
    return found == paths.end() ? std::nullopt : std::optional(found->second);
}
} // namespace

void rememberRenaming(const std::string& from, const std::string& to) {
    const std::lock_guard guard(lock);
    formerPaths[to] = from;
    laterPaths[from] = to;
}

std::optional<std::string> formerPath(const std::string& path) { return find(formerPaths, path); }
std::optional<std::string> laterPath(const std::string& path) { return find(laterPaths, path); }
