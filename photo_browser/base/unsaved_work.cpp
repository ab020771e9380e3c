/*
 * Keeps documents that were unsaved at the end of a session and reports them later. PathForUnsaved
 * reserves a name by creating an empty file. NoteUnsaved then either records that path as a
 * setting or deletes the file. TakeUnsavedNotice goes through these settings, builds the message
 * from them and removes them, so each copy is reported once.
 */
#include "photo_browser/base/unsaved_work.h"

#include <cerrno>
#include <filesystem>

#include "KPX5Res_program_ids.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/folders.h"
#include "photo_browser/base/settings.h"
#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/base/settings_store.h"
#include "platform/windows/format_text.h"

namespace {
constexpr const char* section = "Unsaved"; // a value for each file, since several programs may end together

std::string unsavedFolder() { return path::join(GetAppDataFolder(), "Unsaved"); }
} // namespace

std::string PathForUnsaved(const std::string& name, const std::string& extension) {
    const std::string folder = unsavedFolder();
    CreateFolderPath(folder);
    std::error_code ignored; // file systems may not support permissions
    std::filesystem::permissions(folder, std::filesystem::perms::owner_all, ignored); // the documents may be private
    std::string path = path::join(folder, name + extension);
    // Testing a name also reserves it, since createNew makes the file in the same step. Errors
    // other than EEXIST end the search too, otherwise a folder that can't be written to would keep
    // the loop running forever.
    const auto isTaken = [&] {
        const auto created = File::open(path, FileMode::createNew);
        return !created && created.error().code == EEXIST;
    };
    // The plain name is tried first, then "name (1)", "name (2)" and so on, with the number before
    // the extension.
    for (int number = 1; isTaken(); ++number)
        path = path::join(folder, name + " (" + std::to_string(number) + ")" + extension);
    return path;
}

bool IsUnsavedCopy(const std::string& path) { return path::sameFile(path::parent(path), unsavedFolder()); }

void NoteUnsaved(const std::string& path, bool isSaved) {
    if (isSaved)
        SettingsWriteString(section, path::fileName(path), path);
    else
        (void)deleteFile(path);
}

std::string TakeUnsavedNotice() {
    SettingsStore& store = SettingsStore::shared();
    const std::string key = GetSettingsRootPath() + "\\" + section;
    std::string kept;
    for (const std::string& name : store.valueNames(SettingsRoot::user, key)) {
        // The stored path names another user's folder if the home folder was copied from theirs.
        const std::string own = path::join(unsavedFolder(), name);
        // The file in this user's own folder comes first, and the stored path is used only if
        // there is none.
        kept += (kept.empty() ? "" : "\n") + (fileExists(own) ? own : SettingsReadString(section, name));
        (void)store.deleteValue(SettingsRoot::user, key, name);
    }
    return kept.empty() ? kept : formatText(GetAppText(KPX5Res_ids::UnsavedKept), {kept});
}
