#include "browser_core/folders/former_paths.h"

#include <mutex>
#include <unordered_map>

namespace {
std::mutex lock;
std::unordered_map<std::string, std::string> formerPaths; // by the new path
} // namespace

void rememberRenaming(const std::string& from, const std::string& to) {
    const std::lock_guard guard(lock);
    formerPaths[to] = from;
}

std::optional<std::string> formerPath(const std::string& path) {
    const std::lock_guard guard(lock);
    const auto found = formerPaths.find(path);
    return found == formerPaths.end() ? std::nullopt : std::optional(found->second);
}
