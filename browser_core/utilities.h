// Creates folders, albums and links. If a context is given, its folders show them at the next KpxCheckForEvents().
#pragma once

#include <string>
#include <vector>

#include "browser_core/events.h"
#include "platform/shell/file_operation.h"

enum KpxNewFolderMode : int32_t {
    KpxPlainFolder = 0,
    KpxAlbum = 1,
    KpxSearchAlbum = 2, // will be filled by a search; date and time are appended to its name
};

// The translated words of link names such as "Shortcut to holiday.jpg".
struct KpxResourceTexts {
    uint32_t size = sizeof(KpxResourceTexts);
    const char* shortcut = nullptr;
    const char* to = nullptr;
};

#pragma GCC visibility push(default)
extern "C" {
// Creates a folder with an unused name, for example "Photos (2)". *name receives the name without the parent folder.
int KpxUtilCreateNewFolder(KpxContext context, const char* parent, std::string* name, const char* baseName, int mode);
int KpxUtilCreateDirectoryRecursive(KpxContext context, const char* path); // returns 1 also if it exists already
int KpxUtilCreateSingleLink(KpxContext context, const char* folder, const char* target);
int KpxUtilCreateMultipleLinks(KpxContext context, const char* folder, const std::vector<std::string>* targets);
// To be called after the host has moved or renamed files. Updates the links to them in all open albums and in the
// albums below `folders`, and their names in manually arranged orders. Returns immediately; the work is done in the
// background.
void KpxUtilFollowInAlbums(const std::vector<std::string>* folders, const std::vector<MovedFile>* moved);
// To be called before a file is renamed within its folder, so that it keeps its position in a manually arranged order.
// Can be called on any thread.
void KpxUtilExpectRenaming(const char* from, const char* to);
void KpxUtilInitResource(const KpxResourceTexts* texts);
int KpxUtilCheckWildcard(const char* pattern, const char* name); // supports * ? [a-z] [!a-z]; case-insensitive
}
#pragma GCC visibility pop
