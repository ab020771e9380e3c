// New folders, albums and links. A context makes its folders show them at once.
#pragma once

#include <string>
#include <vector>

#include "browser_core/events.h"
#include "platform/shell/file_operation.h"

enum KpxNewFolderMode : int32_t {
    KpxPlainFolder = 0,
    KpxAlbum = 1,
    KpxSearchAlbum = 2, // filled by a search; its name gets date and time
};

// The words in "Shortcut to holiday.jpg".
struct KpxResourceTexts {
    uint32_t size = sizeof(KpxResourceTexts);
    const char* shortcut = nullptr;
    const char* to = nullptr;
};

#pragma GCC visibility push(default)
extern "C" {
// Makes a folder of a new name: "Photos (2)" when there are others. The name comes without its parent.
int KpxUtilCreateNewFolder(KpxContext context, const char* parent, std::string* name, const char* baseName, int mode);
int KpxUtilCreateDirectoryRecursive(KpxContext context, const char* path); // 1 also when it exists
int KpxUtilCreateSingleLink(KpxContext context, const char* folder, const char* target);
int KpxUtilCreateMultipleLinks(KpxContext context, const char* folder, const std::vector<std::string>* targets);
// The host has moved or renamed these: their entries follow in all albums that are open, and in those below the
// folders. Nobody waits for it. Orders made by hand in their folders are kept as well.
void KpxUtilFollowInAlbums(const std::vector<std::string>* folders, const std::vector<MovedFile>* moved);
// Before a file gets another name in its folder: so it keeps its place in an order made by hand. From any thread.
void KpxUtilExpectRenaming(const char* from, const char* to);
void KpxUtilInitResource(const KpxResourceTexts* texts);
int KpxUtilCheckWildcard(const char* pattern, const char* name); // * ? [a-z] [!a-z], without regard to case
}
#pragma GCC visibility pop
