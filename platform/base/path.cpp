/*
 * Takes paths apart, joins and compares them as texts, and asks the disk only where real files
 * matter. The text functions build on withoutSlashes() and lastName(), so parent(), fileName() and
 * extension() read "/a/b/" like "/a/b". Relative paths become absolute in normalized(), which
 * starts from a folder kept here as a string and guarded by currentLock. The functions that
 * compare files ask for their identity or device, and findInFolder() reads the folder when no
 * entry has the exact name.
 */
#include "platform/base/path.h"

#include <dirent.h>
#include <sys/stat.h>
#include <unistd.h>

#include <climits>
#include <cstdlib>
#include <memory>
#include <mutex>

#include "platform/base/file_identity.h"
#include "platform/base/text.h"

// Follows links, so a link has the identity of its target. Empty if stat() fails, as for a missing
// file.
std::optional<FileIdentity> identityOf(const std::string& path) {
    struct stat status;
    if (stat(path.c_str(), &status) != 0) return {};
    return FileIdentity{status.st_dev, status.st_ino};
}

namespace path {
namespace {
// Leaves the last character, so "/" and "//" both give "/". The result points into the caller's
// text.
std::string_view withoutSlashes(std::string_view path) {
    while (path.size() > 1 && path.back() == '/')
        path.remove_suffix(1);
    return path;
}

std::string_view lastName(std::string_view path) {
    path = withoutSlashes(path);
    return path == "/" ? std::string_view() : path.substr(path.rfind('/') + 1);
}

// A leading dot marks a hidden file and doesn't begin an extension. The names "." and ".." have none.
size_t extensionLength(std::string_view path) {
    std::string_view name = lastName(path);
    size_t dot = name.rfind('.');
    // ".." needs its own test, since its last dot is at 1. "photo." gives 1, the dot alone.
    return dot == name.npos || dot == 0 || name == ".." ? 0 : name.size() - dot;
}

// On a mismatch, goes back to the last "*" and lets it take more of the name. Earlier stars
// needn't be tried again. With "abcabd" and "*abd", "c" fails against "d", then the star grows
// until the rest of the name is "abd".
bool matchesOne(std::string_view name, std::string_view mask) {
    if (mask == "*.*") return true;
    size_t i = 0, j = 0, star = mask.npos, retry = 0;
    while (i < name.size()) {
        if (j < mask.size() && mask[j] == '*') {
            star = ++j;
            retry = i;
            continue;
        }
        size_t nextName = i, nextMask = j;
        char32_t letter = nextCodePoint(name, nextName), wanted = nextCodePoint(mask, nextMask);
        // At the end of the mask nothing is left to compare, so what was read there must not count
        // as a match.
        bool same = j < mask.size() && (wanted == '?' || foldCase(letter) == foldCase(wanted));
        // All invalid bytes are read as U+FFFD, but each must match itself only.
        if (same && letter == 0xFFFD && wanted == 0xFFFD)
            same = name.substr(i, nextName - i) == mask.substr(j, nextMask - j);
        if (same) {
            i = nextName;
            j = nextMask;
        } else if (star != mask.npos) {
            retry = nextBorder(name, retry);
            i = retry;
            j = star;
        } else {
            return false;
        }
    }
    // The name is used up, so the rest of the mask may hold only stars. That is how "*" matches an
    // empty name.
    return mask.find_first_not_of('*', j) == mask.npos;
}

std::mutex currentLock;
std::string chosenFolder;

struct CloseFolder {
    void operator()(DIR* folder) const { closedir(folder); }
};
} // namespace

bool isRoot(std::string_view path) { return !path.empty() && path.find_first_not_of('/') == path.npos; }
bool isAbsolute(std::string_view path) { return path.starts_with('/'); }

// Strips slashes twice: "/home//x/" becomes "/home//x", is cut to "/home/" and ends as "/home". If
// nothing is left before the slash, the folder is the root.
std::string parent(std::string_view path) {
    path = withoutSlashes(path);
    size_t slash = path.rfind('/');
    if (slash == path.npos) return {};
    std::string_view folder = withoutSlashes(path.substr(0, slash));
    return folder.empty() ? "/" : std::string(folder);
}

std::string fileName(std::string_view path) { return std::string(lastName(path)); }

std::string extension(std::string_view path) {
    std::string_view name = lastName(path);
    return std::string(name.substr(name.size() - extensionLength(path)));
}

std::string baseName(std::string_view path) {
    std::string_view name = lastName(path);
    return std::string(name.substr(0, name.size() - extensionLength(path)));
}

std::string withExtension(std::string_view path, std::string_view extension) {
    // The slashes must go first, because the extension is cut from the end of the text.
    path = withoutSlashes(path);
    return std::string(path.substr(0, path.size() - extensionLength(path))).append(extension);
}

std::string join(std::string_view folder, std::string_view name) {
    // withSeparator() turns "" into "/", so without this check a relative name would become an
    // absolute one.
    if (folder.empty() || isAbsolute(name)) return std::string(name);
    return withSeparator(folder).append(name);
}

std::string withSeparator(std::string_view folder) {
    std::string path(withoutSlashes(folder));
    return path.ends_with('/') ? path : path + '/';
}

// Works on the text alone, so nothing needs to exist. The result so far is empty or begins with
// "/", so ".." can cut at the last slash, and at the root it has no effect. From "/a/b", "../c" is
// read as "/a/b/../c" and gives "/a/c".
std::string normalized(std::string_view path) {
    std::string all = isAbsolute(path) ? std::string(path) : join(currentFolder(), path), result;
    for (size_t at = 0; at < all.size();) {
        size_t end = std::min(all.find('/', at), all.size());
        std::string_view name = std::string_view(all).substr(at, end - at);
        if (name == "..")
            result.resize(result.empty() ? 0 : result.rfind('/'));
        else if (!name.empty() && name != ".")
            result.append("/").append(name);
        at = end + 1;
    }
    return result.empty() ? "/" : result;
}

bool isWithin(std::string_view path, std::string_view folder) {
    // The check for "/" keeps "/ab" out of "/a". The index is in range, since a path that starts
    // with the folder but differs from it is longer.
    return folder == "/" || path == folder || (path.starts_with(folder) && path[folder.size()] == '/');
}

bool isTooLong(std::string_view path) {
    for (size_t start = 0; start < path.size();) {
        const size_t end = std::min(path.find('/', start), path.size());
        if (end - start > NAME_MAX) return true;
        start = end + 1;
    }
    return path.size() >= PATH_MAX; // PATH_MAX includes the final zero
}

bool hasExtension(std::string_view path, std::string_view extension) {
    return equalNoCase(path::extension(path), extension);
}

bool sameFile(const std::string& a, const std::string& b) {
    const std::optional<FileIdentity> one = identityOf(a);
    // Two missing files both give an empty identity and would compare equal, so the first must
    // exist.
    return one && one == identityOf(b);
}

bool sameEntry(const std::string& a, const std::string& b) {
    return lastName(a) == lastName(b) && sameFile(parent(a), parent(b));
}

bool sameVolume(const std::string& a, const std::string& b) {
    auto device = [](std::string path, dev_t& device) {
        path = normalized(path);
        struct stat status;
        // Climbs to the nearest folder that exists. The path was made absolute before, so the
        // climb ends at the root.
        while (stat(path.c_str(), &status) != 0) {
            if (isRoot(path)) return false;
            path = parent(path);
        }
        device = status.st_dev;
        return true;
    };
    dev_t left, right;
    return device(a, left) && device(b, right) && left == right;
}

std::string findBeside(const std::string& file, std::string_view extension) {
    return findInFolder(parent(file), baseName(file).append(extension));
}

// If several names differ only in case, the first in byte order is taken, since readdir() promises
// no order.
std::string findInFolder(const std::string& folder, std::string_view name) {
    std::string exact = join(folder, name);
    if (access(exact.c_str(), F_OK) == 0) return exact;
    std::unique_ptr<DIR, CloseFolder> entries(opendir(folder.empty() ? "." : folder.c_str()));
    std::string found;
    while (dirent* entry = entries ? readdir(entries.get()) : nullptr)
        if (equalNoCase(entry->d_name, name) && (found.empty() || entry->d_name < found)) found = entry->d_name;
    return found.empty() ? "" : join(folder, found);
}

bool matches(std::string_view name, std::string_view masks) {
    // Empty masks are skipped, so "" matches nothing. Trimming allows a blank after the semicolon,
    // as in "*.jpg; *.png".
    for (size_t at = 0; at <= masks.size();) {
        size_t end = std::min(masks.find(';', at), masks.size());
        std::string_view mask = trimText(masks.substr(at, end - at));
        if (!mask.empty() && matchesOne(name, mask)) return true;
        at = end + 1;
    }
    return false;
}

std::string currentFolder() {
    std::lock_guard guard(currentLock);
    if (chosenFolder.empty()) {
        char buffer[PATH_MAX];
        // The working directory is asked for only while no folder is chosen; the answer is then
        // kept.
        chosenFolder = getcwd(buffer, sizeof buffer) ? buffer : "/";
    }
    return chosenFolder;
}

void setCurrentFolder(std::string_view folder) {
    // Must come before the lock: for a relative folder normalized() calls currentFolder(), which
    // takes the same mutex and would wait forever.
    std::string full = normalized(folder);
    std::lock_guard guard(currentLock);
    chosenFolder = std::move(full);
}

} // namespace path
