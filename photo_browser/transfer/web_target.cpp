/*
 * Turns the address of a picture into a relative path and moves the downloaded file there.
 * WebTarget cleans server, folders and name separately and combines them according to the layout.
 * KeepWebFile checks the joined path once more, creates the folders and looks for a free name.
 */
#include "photo_browser/transfer/web_target.h"

#include <fmt/format.h>

#include <algorithm>
#include <cerrno>

#include "photo_browser/transfer/url.h"
#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/base/text.h"

namespace {
// Replaces characters that aren't allowed on file systems of other platforms either.
std::string safeName(std::string name) {
    constexpr std::string_view unsafe = "\\/<>|?*:\"";
    constexpr size_t longest = 200; // leaves room for a number and an extension
    // Without the cast, bytes of UTF-8 letters could be negative and count as control characters.
    std::ranges::replace_if(
        name, [=](char letter) { return uint8_t(letter) < ' ' || letter == 127 || unsafe.find(letter) != unsafe.npos; },
        '_');
    return std::string(cutText(name, longest));
}

// Cleans each name of "/a/x/../b" and then resolves "..", so that the result never leads out of the folder.
std::string safePath(const std::string& object) {
    std::string path = "/";
    for (size_t start = 0; start < object.size();) {
        const size_t end = std::min(object.find_first_of("/\\", start), object.size());
        // Decoded only after splitting, so an encoded slash becomes "_" and not a separator. An
        // encoded ".." is resolved below like a plain one.
        path += safeName(UrlDecoded(object.substr(start, end - start))) + "/";
        start = end + 1;
    }
    return path::normalized(path);
}
} // namespace

std::string WebTarget(const std::string& url, WebLayout layout, std::string_view extension) {
    UrlParts parts;
    ParseUrl(url, parts);
    std::string server = safeName(parts.server);
    // A server name of dots alone would act as a folder reference.
    if (server.find_first_not_of('.') == std::string::npos) server = "_";
    const std::string path = safePath(parts.object), folder = path::parent(path).substr(1);
    std::string name = path::fileName(path);
    // KeepWebFile adds the extension again, after a possible number.
    if (path::hasExtension(name, extension)) name.resize(name.size() - extension.size());
    // "...jpg" without its extension would be "..".
    if (name.find_first_not_of('.') == std::string::npos) name = server;
    switch (layout) {
    case WebLayout::Flat: return name;
    // Folders become part of the name: "x/y" and "a" give "x_y_a".
    case WebLayout::ByServer: return path::join(server, safeName(folder.empty() ? name : folder + "/" + name));
    case WebLayout::Mirrored: return path::join(path::join(server, folder), name);
    }
    return name;
}

Result<std::string> KeepWebFile(const std::string& file, const std::string& folder, const std::string& target,
                                std::string_view extension) {
    const std::string start = path::normalized(path::join(folder, target));
    // The target must be inside the folder and not the folder itself.
    if (!path::isWithin(start, folder) || start == path::normalized(folder)) return Error{EINVAL, "Bad URL."};
    if (auto made = createFolders(path::parent(start)); !made) return made.error();
    for (int number = 0;; ++number) {
        // The first try has no number, then follow "a (1).jpg", "a (2).jpg" and so on.
        std::string free = start + (number ? fmt::format(" ({})", number) : "") + std::string(extension);
        const auto moved = moveFile(file, free);
        if (moved) return free;
        // Only a name that is taken leads to another try. Other errors would occur with each
        // number.
        if (moved.error().code != EEXIST) return moved.error();
    }
}
