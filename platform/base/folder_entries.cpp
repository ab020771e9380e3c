/*
 * Lists a folder without a query for each entry. forEachEntry() hands each name to the caller with
 * an AskedKind, which points into the open listing and asks the file system only when it is
 * converted and the listing lacks the type.
 */
#include "platform/base/folder_entries.h"

#include <dirent.h>
#include <fcntl.h>
#include <sys/stat.h>

#include <cerrno>
#include <cstring>
#include <memory>

#include "platform/base/file_attributes.h"

AskedKind::operator EntryKind() const {
    unsigned type = entry.d_type;
    if (type == DT_UNKNOWN) { // some file systems don't report the type
        struct stat status;
        if (fstatat(folder, entry.d_name, &status, AT_SYMLINK_NOFOLLOW) == 0) type = IFTODT(status.st_mode);
    }
    switch (type) {
    case DT_REG: return EntryKind::File;
    case DT_DIR: return EntryKind::Folder;
    case DT_LNK: return EntryKind::Link;
    default: return EntryKind::Other;
    }
}

Result<void> forEachEntry(const std::string& folder,
                          const std::function<void(const char* name, AskedKind kind)>& visit) {
    const std::unique_ptr<DIR, int (*)(DIR*)> entries(opendir(folder.c_str()), closedir);
    if (!entries) return systemError("read the folder", folder, errno);
    errno = 0;
    while (const dirent* entry = readdir(entries.get())) {
        if (std::strcmp(entry->d_name, ".") != 0 && std::strcmp(entry->d_name, "..") != 0)
            visit(entry->d_name, {dirfd(entries.get()), *entry});
        // readdir() returns null at the end and on errors alike. Only errno tells them apart, and
        // `visit` may have changed it.
        errno = 0;
    }
    if (errno) return systemError("read the folder", folder, errno);
    return {};
}
