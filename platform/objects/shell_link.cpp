#include "platform/objects/shell_link.h"

#include <pwd.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstdlib>
#include <memory>

#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/base/replace_file.h"
#include "platform/base/text.h"
#include "platform/objects/uri_list.h"

namespace {
constexpr uint64_t largestLinkFile = 64 << 10;
constexpr int longestChain = 16;
constexpr std::string_view group = "[Desktop Entry]";

std::string inOneLine(std::string_view text) {
    std::string result;
    for (char c : displayText(text))
        result += c == '\n' ? "\\n" : c == '\r' ? "\\r" : c == '\\' ? "\\\\" : std::string(1, c);
    return result;
}

std::string fromOneLine(std::string_view text) {
    std::string result;
    for (size_t i = 0; i < text.size(); ++i) {
        bool escaped = text[i] == '\\' && i + 1 < text.size();
        char c = escaped ? text[++i] : text[i];
        result += !escaped ? c : c == 'n' ? '\n' : c == 'r' ? '\r' : c == 's' ? ' ' : c;
    }
    return result;
}

std::optional<std::string> realPath(const std::string& file) {
    std::unique_ptr<char, void (*)(void*)> real(realpath(file.c_str(), nullptr), std::free);
    return real ? std::optional<std::string>(real.get()) : std::nullopt;
}

bool isSymbolicLink(const std::string& file) {
    char first;
    return readlink(file.c_str(), &first, 1) >= 0;
}

// The top of a disk that a desktop has mounted below its user's name, such as "/media/anna/PHOTOS", or "".
std::string diskOfUser(const std::string& file) {
    for (std::string top = file; path::isAbsolute(top) && !path::isRoot(top); top = path::parent(top)) {
        const std::string place = path::parent(path::parent(top));
        if (place == "/media" || place == "/run/media") return top;
    }
    return {};
}

// Looks the folder up in the table of mounts, since touching a network disk that doesn't answer would block the thread.
bool isMounted(const std::string& folder) {
    std::string entry = " ";
    for (const char letter : folder)
        entry += letter == ' ' ? "\\040" : std::string(1, letter);
    return readTextFile("/proc/self/mounts").valueOr({}).find(entry + ' ') != std::string::npos;
}

bool isThere(const std::string& folder) { return isMounted(folder) || folderExists(folder); }

std::string diskForThisUser(const std::string& disk) {
    static const std::string thisUser = [] {
        const passwd* user = getpwuid(getuid());
        return std::string(user ? user->pw_name : "");
    }();
    for (const char* place : {"/media", "/run/media"}) {
        const std::string own = path::join(path::join(place, thisUser), path::fileName(disk));
        // "/media/nas/photos" looks the same, but is a folder on a disk.
        if (own != disk && isThere(own) && !isMounted(path::parent(disk)) && !isThere(disk)) return own;
    }
    return disk;
}
} // namespace

std::string pathForThisUser(const std::string& path, const std::string& link) {
    if (const std::string disk = diskOfUser(path); !disk.empty())
        return diskForThisUser(disk) + path.substr(disk.size());
    const std::string own = homeFolder();
    if (!path.starts_with("/home/") || path::isWithin(path, own)) return path;
    const std::string home = path.substr(0, path.find('/', sizeof "/home"));
    // Links in shared albums mean their author's home, even if it is closed to this user. If they were read as links to
    // this user's home, albums would show other pictures, and renaming a folder there would change the links for all.
    const bool isOwn = link.empty() || path::isWithin(link, own);
    return isMounted(home) || eaccess(home.c_str(), isOwn ? X_OK : F_OK) == 0 ? path : own + path.substr(home.size());
}

std::optional<ShellLink> parseShellLink(std::string_view text) {
    ShellLink link;
    bool inGroup = false, isLink = false;
    while (!text.empty()) {
        size_t end = std::min(text.find('\n'), text.size());
        std::string_view line = trimText(text.substr(0, end));
        text.remove_prefix(std::min(end + 1, text.size()));
        if (line.starts_with('[')) inGroup = line == group;
        size_t equals = line.find('=');
        if (!inGroup || equals == line.npos) continue;
        std::string_view key = trimText(line.substr(0, equals)), value = trimText(line.substr(equals + 1));
        if (key == "Type") isLink = value == "Link";
        if (key == "Name") link.description = fromOneLine(value);
        if (key != "URL") continue;
        auto paths = pathsInUriList(value);
        link.target = !paths.empty() ? paths[0] : path::isAbsolute(value) ? std::string(value) : "";
    }
    if (!isLink || link.target.empty()) return std::nullopt;
    return link;
}

bool isLinkFile(std::string_view name) {
    return path::hasExtension(name, ".lnk") || path::hasExtension(name, ".desktop");
}

std::string nameForCopy(const std::string& link, const std::string& target) {
    const std::string name = path::fileName(isLinkFile(link) ? path::withExtension(link, "") : link);
    const std::string extension = folderExists(target) ? "" : path::extension(target);
    return path::hasExtension(name, extension) ? name : name + extension;
}

static Result<void> writeLink(const std::string& file, std::string_view text, Existing existing) {
    auto written = ReplaceFile::open(file, existing);
    if (!written) return written.error();
    // The target remains, so the link can be created again. After a series was renamed, thousands are replaced at once.
    written->skipSync();
    if (auto added = written->write(text); !added) return added;
    return written->commit();
}

// Writes over the old link, which needs no room for a second file. Blank lines make both texts equally long: the old
// link stays whole if there is no room for them, and a single write replaces it.
static bool writeOver(const std::string& file, std::string text) {
    struct stat status;
    // Another name of the same file may belong to a backup of the album.
    if (stat(file.c_str(), &status) != 0 || status.st_nlink > 1) return false;
    auto old = File::open(file, FileMode::readWrite);
    const auto size = size_t(status.st_size);
    if (!old || !old->seek(0, SeekFrom::end)) return false;
    // Servers tell only after the sync that they have no room.
    if (text.size() > size && !(old->write(std::string(text.size() - size, '\n')) && old->sync())) return false;
    text.resize(std::max(text.size(), size), '\n');
    return old->seek(0) && old->write(text) && old->close();
}

Result<void> createShellLink(const std::string& file, const ShellLink& link, Existing existing) {
    std::string target = path::normalized(link.target);
    std::string text(group);
    text +=
        "\nVersion=1.0\nType=Link\nName=" + inOneLine(link.description) + "\nURL=" + uriList({&target, 1}, "") + "\n";
    const auto written = writeLink(file, text, existing);
    const bool isFull = !written && (written.error().code == ENOSPC || written.error().code == EDQUOT);
    return isFull && existing == Existing::replace && writeOver(file, text) ? Result<void>() : written;
}

std::optional<ShellLink> readShellLink(const std::string& file) {
    std::string target(4096, '\0');
    ssize_t length = readlink(file.c_str(), target.data(), target.size());
    if (length >= 0) {
        target.resize(size_t(length));
        return ShellLink{path::normalized(path::join(path::parent(file), target)), {}};
    }
    if (!isLinkFile(file)) return std::nullopt;
    auto text = readTextFile(file, largestLinkFile);
    auto link = text ? parseShellLink(*text) : std::nullopt;
    if (link) link->target = pathForThisUser(link->target, file);
    return link;
}

std::optional<std::string> resolveShellLink(const std::string& file) {
    std::string place = file;
    for (int links = 0; links < longestChain; ++links) {
        if (isSymbolicLink(place)) {
            auto real = realPath(place);
            if (!real) return std::nullopt;
            place = *real;
        }
        auto next = readShellLink(place);
        if (!next) return place == file ? std::nullopt : std::optional(place);
        if (!isSymbolicLink(next->target) && !fileExists(next->target) && !folderExists(next->target))
            return std::nullopt;
        place = next->target;
    }
    return std::nullopt; // they lead in a circle
}
