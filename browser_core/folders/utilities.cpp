#include "browser_core/utilities.h"

#include <fmt/format.h>

#include "browser_core/folders/album_entries.h"
#include "browser_core/folders/albums.h"
#include "browser_core/folders/folder.h"
#include "browser_core/folders/former_paths.h"
#include "browser_core/folders/links.h"
#include "browser_core/folders/wildcard.h"
#include "platform/base/exported.h"
#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/base/time.h"

namespace {
constexpr int mostNames = 1000;

std::string freeName(const std::string& parent, const std::string& base) {
    for (int i = 0; i < mostNames; ++i) {
        const std::string name = i ? fmt::format("{} ({})", base, i) : base;
        const std::string path = path::join(parent, name);
        if (!fileExists(path) && !folderExists(path)) return name;
    }
    return {};
}

void showNew(KpxContext context, const std::string& path) {
    if (!context) return;
    Folder::forceRescans(context, path);
    Folder::forceRescans(context, path::parent(path));
}
} // namespace

int KpxUtilCreateNewFolder(KpxContext context, const char* parent, std::string* name, const char* baseName, int mode) {
    return exported([&]() -> int {
        if (name) name->clear();
        if (!parent || !*parent || !name || !baseName || mode < KpxPlainFolder || mode > KpxSearchAlbum) return 0;
        std::string base = baseName;
        if (mode == KpxSearchAlbum) {
            const SYSTEMTIME now = GetLocalTime();
            base += fmt::format(" {}-{:02}-{:02} {:02}-{:02}", now.wYear, now.wMonth, now.wDay, now.wHour, now.wMinute);
        }
        if (base.empty() || base.find('/') != base.npos) return 0;
        const std::string found = freeName(parent, base), folder = path::join(parent, found);
        if (found.empty()) return 0;
        if (mode == KpxPlainFolder ? !createFolders(folder) : !createAlbum(folder, mode == KpxSearchAlbum)) return 0;
        showNew(context, folder);
        *name = found;
        return 1;
    });
}

int KpxUtilCreateDirectoryRecursive(KpxContext context, const char* path) {
    return exported([&]() -> int {
        if (!path || !path::isAbsolute(path)) return 0;
        if (folderExists(path)) return 1;
        std::string existing = path::normalized(path); // the deepest existing folder, which gets a new sub-folder
        while (!path::isRoot(existing) && !folderExists(existing))
            existing = path::parent(existing);
        if (!createFolders(path)) return 0;
        if (context) Folder::forceRescans(context, existing);
        return 1;
    });
}

int KpxUtilCreateSingleLink(KpxContext context, const char* folder, const char* target) {
    return exported([&]() -> int {
        if (!folder || !target || !makeLink(folder, target)) return 0;
        showNew(context, folder);
        return 1;
    });
}

int KpxUtilCreateMultipleLinks(KpxContext context, const char* folder, const std::vector<std::string>* targets) {
    return exported([&]() -> int {
        if (!folder || !targets) return 0;
        bool allMade = true;
        for (const std::string& target : *targets)
            allMade = allMade && makeLink(folder, target);
        showNew(context, folder); // also after a failure, since some links may have been created
        return allMade;
    });
}

void KpxUtilFollowInAlbums(const std::vector<std::string>* folders, const std::vector<MovedFile>* moved) {
    exported([&] {
        if (!folders || !moved) return;
        std::vector<std::string> open;
        Folder::all().forEach([&](const std::shared_ptr<Folder>& folder) {
            if (folder->isAlbum) open.push_back(folder->path);
        });
        followInAlbums(std::move(open), *folders, *moved);
    });
}

void KpxUtilExpectRenaming(const char* from, const char* to) {
    exported([&] {
        if (from && to && path::parent(from) == path::parent(to)) rememberRenaming(from, to);
    });
}

void KpxUtilInitResource(const KpxResourceTexts* texts) {
    exported([&] {
        if (texts && texts->size == sizeof *texts && texts->shortcut && texts->to)
            setLinkWords(texts->shortcut, texts->to);
    });
}

int KpxUtilCheckWildcard(const char* pattern, const char* name) {
    return exported([&] { return pattern && name && matchesWildcard(pattern, name); });
}
