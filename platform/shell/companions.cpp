/*
 * Keeps the program's test for files that describe folders, and puts aside the companions that
 * mustn't pass to a picture's successor.
 */
#include "platform/shell/companions.h"

#include <atomic>

#include "platform/shell/trash.h"

static std::atomic<FolderFileTest> folderFileTest = nullptr;

void setFolderFileTest(FolderFileTest test) { folderFileTest = test; }

bool describesFolder(std::string_view name) {
    // Read once, so that a change from another thread can't come between the check and the call.
    const FolderFileTest test = folderFileTest;
    return test && test(name);
}

std::vector<TrashedFile> partFromReplaced(const std::string& picture) {
    std::vector<TrashedFile> thrown;
    for (const Companion& each : companions)
        if (!each.staysForSuccessor)
            if (auto file = putAside(picture + each.ending)) thrown.push_back(std::move(*file));
    return thrown;
}
