#include "photo_browser/base/unsaved_work.h"

#include <filesystem>

#include "KPX5Res_program_ids.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/folders.h"
#include "photo_browser/base/settings.h"
#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/windows/format_text.h"

namespace {
constexpr const char *section = "Settings", *value = "Unsaved";
}

std::string PathForUnsaved(const std::string& name, const std::string& extension) {
    const std::string folder = path::join(GetAppDataFolder(), "Unsaved");
    CreateFolderPath(folder);
    std::error_code ignored; // file systems may not support permissions
    std::filesystem::permissions(folder, std::filesystem::perms::owner_all, ignored); // the documents may be private
    std::string path = path::join(folder, name + extension);
    for (int number = 1; fileExists(path); ++number)
        path = path::join(folder, name + " (" + std::to_string(number) + ")" + extension);
    return path;
}

void NoteUnsaved(const std::string& path) {
    const std::string before = SettingsReadString(section, value);
    SettingsWriteString(section, value, before + (before.empty() ? "" : "\n") + path);
}

std::string TakeUnsavedNotice() {
    const std::string kept = SettingsReadString(section, value);
    if (kept.empty()) return {};
    SettingsWriteString(section, value, "");
    return formatText(GetAppText(KPX5Res_ids::UnsavedKept), {kept});
}
