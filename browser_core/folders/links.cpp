#include "browser_core/folders/links.h"

#include <cerrno>
#include <mutex>

#include <fmt/format.h>

#include "browser_core/folders/albums.h"
#include "platform/base/path.h"
#include "platform/objects/shell_link.h"

namespace {
constexpr int mostLinks = 1000;

struct LinkWords {
    std::string shortcut = "Shortcut", to = "to";
};
std::mutex wordsLock; // searches create links on their own threads
LinkWords words;

LinkWords currentWords() {
    std::lock_guard guard(wordsLock);
    return words;
}
} // namespace

void setLinkWords(const char* shortcut, const char* to) {
    std::lock_guard guard(wordsLock);
    words = {shortcut, to};
}

bool makeLink(const std::string& folder, const std::string& target) {
    const bool inAlbum = albumState(folder).isAlbum;
    const LinkWords texts = currentWords();
    const std::string name =
        path::fileName(path::hasExtension(target, ".lnk") ? path::withExtension(target, "") : target);
    if (name.empty()) return false;
    const std::string base = path::baseName(name), extension = path::extension(name);
    // A link to a link would break when that one is deleted.
    const std::string last = isLinkFile(target) ? resolveShellLink(target).value_or(target) : target;
    for (int i = 0; i < mostLinks; ++i) {
        const std::string number = i ? fmt::format(" ({})", i) : "";
        const std::string file =
            inAlbum ? base + number + extension : fmt::format("{}{} {} {}", texts.shortcut, number, texts.to, name);
        // Another program can take the name at any moment, so only creating the link shows whether it is free.
        const auto made = createShellLink(path::join(folder, file + ".lnk"), {.target = last, .description = name});
        if (made) return true;
        if (made.error().code != EEXIST) return false;
    }
    return false;
}
