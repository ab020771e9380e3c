/*
 * Reads and writes text files, lets the user choose a folder, and creates, deletes and copies
 * folder trees. Deleting and copying both descend by calling themselves for subfolders. Deleting
 * carries on after a failure, whereas copying stops at the first one and is undone: copyTree()
 * notes new paths in an object owned by CopyFolderTree(), whose destructor removes them unless the
 * whole copy succeeded.
 */
#include "photo_browser/base/file_helpers.h"

#include "KPX5Res_program_ids.h"
#include "photo_browser/base/message_boxes.h"
#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/base/replace_file.h"

std::string LoadTextFile(const std::string& path) {
    std::string text = readTextFile(path).valueOr({});
    // Without a zero byte, find() returns npos, the largest value, and the size stays. For "ab", a
    // zero and "cd", it is min(5, 2) = 2.
    text.resize(std::min(text.size(), text.find('\0')));
    return text;
}

bool SaveTextFile(const std::string& path, const std::string& text) {
    // Going through c_str() ends the text at its first zero byte, which matches what
    // LoadTextFile() would read back.
    return bool(replaceFile(path, std::string_view(text.c_str())));
}

bool SelectFolder(HWND owner, const std::string& root, std::string& folder) {
    std::string chosen = folder.empty() ? root : folder;
    if (!BrowseForFolder(owner, KPX5Res_ids::ChooseFolderTitle, chosen)) return false;
    // Both paths are normalized so that ".." can't lead out of the root unnoticed. `folder` is
    // assigned only after this check, so a refused or cancelled choice leaves it as it was.
    if (!root.empty() && !path::isWithin(path::normalized(chosen), path::normalized(root))) return false;
    folder = chosen;
    return true;
}

bool CreatePath(const std::string& folder) {
    (void)createFolders(folder);
    return folderExists(folder);
}

void DeleteFolderTree(const std::string& folder) {
    if (folder.empty()) return;
    const auto entries = listFolder(folder);
    if (!entries) return;
    for (const FileInfo& entry : *entries) {
        const std::string path = path::join(folder, entry.name);
        // A link to a folder is deleted as an entry of its own; descending into it would empty the
        // folder it leads to.
        if (entry.isFolder() && !(entry.attributes & FILE_ATTRIBUTE_REPARSE_POINT))
            DeleteFolderTree(path);
        else
            (void)deleteFile(path);
    }
    (void)removeFolder(folder);
}

namespace {
// Also detects it through links, since sameFile() does.
bool liesWithin(std::string path, const std::string& folder) {
    // Climbs from the path to the root: for /a/b/c and the folder /a it compares /a/b/c, /a/b and
    // then /a. The path itself needn't exist yet, since its existing parents are compared too.
    for (path = path::normalized(path); !path::sameFile(path, folder); path = path::parent(path))
        if (path::isRoot(path)) return false;
    return true;
}

// Deletes the files and folders that a failed copy has created, unless keep() is called.
class NewEntries {
public:
    ~NewEntries() {
        // Goes backwards because a folder is noted before its contents and must be empty to be
        // removed.
        for (; !paths.empty(); paths.pop_back())
            if (!deleteFile(paths.back())) (void)removeFolder(paths.back());
    }
    // Must be called before the path is created, or it would look like an old one. Replaced files
    // aren't noted, so they stay after a failure.
    void expect(const std::string& path) {
        if (!fileInfo(path)) paths.push_back(path);
    }
    void keep() { paths.clear(); }

private:
    std::vector<std::string> paths;
};

Result<void> copyTree(const std::string& from, const std::string& to, NewEntries& made, const std::stop_token& stop) {
    // Without this check, the new target would turn up in the listing of `from` and be copied into
    // itself endlessly.
    if (liesWithin(to, from)) return Error{-1, from + " can't be copied into itself."};
    made.expect(to);
    if (auto created = createFolders(to); !created) return created;
    const auto entries = listFolder(from);
    if (!entries) return entries.error();
    for (const FileInfo& entry : *entries) {
        if (stop.stop_requested()) return Error{ECANCELED, "Cancelled"};
        const std::string source = path::join(from, entry.name), target = path::join(to, entry.name);
        if (entry.attributes & FILE_ATTRIBUTE_REPARSE_POINT) continue;
        // Folders are left out here because the nested call notes its own target.
        if (!entry.isFolder()) made.expect(target);
        const auto copied =
            entry.isFolder() ? copyTree(source, target, made, stop) : copyFile(source, target, Existing::replace);
        if (!copied) return copied;
    }
    return {};
}
} // namespace

Result<void> CopyFolderTree(const std::string& from, const std::string& to, const std::stop_token& stop) {
    NewEntries made;
    auto copied = copyTree(from, to, made, stop);
    // Nobody waits for a cancelled copy, so its last file mustn't make it a success.
    if (copied && stop.stop_requested()) copied = Error{ECANCELED, "Cancelled"};
    if (copied) made.keep();
    return copied;
}
