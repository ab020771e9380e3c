/*
 * Lets realpath() resolve paths that exist; for others, resolves the parent folder recursively and
 * appends the last name.
 */
#include "platform/base/real_path.h"

#include <cerrno>
#include <cstdlib>
#include <filesystem>
#include <memory>

#include "platform/base/path.h"

std::string realPath(const std::string& path) {
    const std::string whole = path::normalized(path);
    const std::unique_ptr<char, void (*)(void*)> real(realpath(whole.c_str(), nullptr), std::free);
    // Saved here because the recursion and read_symlink() below can overwrite errno.
    const bool isMissing = errno == ENOENT; // and not a circle of links
    if (real) return real.get();
    if (path::isRoot(whole)) return whole;
    const std::string folder = realPath(path::parent(whole)), place = path::join(folder, path::fileName(whole));
    std::error_code isNoLink;
    const std::string target = std::filesystem::read_symlink(place, isNoLink);
    // Links in a circle give ELOOP, not ENOENT; following them would recurse endlessly.
    return isMissing && !isNoLink ? realPath(path::join(folder, target)) : place;
}
