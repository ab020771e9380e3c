/*
 * Locates the program's data folder, checks paths by their state on disk or by extension alone,
 * and looks up export formats of the imaging library. The folder checks build on each other:
 * CheckFolderWritable() uses IsTrash() and CreateFolderPath() before it tries to write. Both
 * format functions share one lookup and its single record.
 */
#include "photo_browser/base/folders.h"

#include <algorithm>

#include "KPX5Res_program_ids.h"
#include "browser_core/utilities.h"
#include "imaging/core/formats.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/message_boxes.h"
#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/shell/special_folders.h"
#include "platform/shell/trash.h"
#include "platform/shell/volumes.h"
#include "platform/windows/format_text.h"

std::string GetAppDataFolder() {
    // Tests use a folder of their own.
    const std::string data = isTestRun() ? userDataFolder() : SHGetSpecialFolderPath(CSIDL_APPDATA);
    // The temporary folder serves as fallback twice: if no data folder is known, and below if the
    // program's own can't be created.
    if (data.empty()) return tempPath();
    const std::string folder = path::join(data, "Kavex/KPX 5");
    return createFolders(folder) ? folder + "/" : tempPath();
}

// Asks about an invented name inside the folder, which needn't exist, so that the folder holding
// trashed files counts as well.
bool IsTrash(const std::string& folder) { return isInTrash(path::join(folder, "file")); }

// The reach is tested before existence, since a folder on a silent disk would otherwise seem to be
// deleted.
bool isMissing(const std::string& folder) { return !folder.empty() && !isOutOfReach(folder) && !folderExists(folder); }

bool CreateFolderPath(const std::string& path) {
    return KpxUtilCreateDirectoryRecursive(GetApplicationState().cache, path.c_str()) && folderExists(path);
}

bool CheckFolderWritable(const std::string& path, HWND owner) {
    // Relative paths would depend on the current folder.
    if (path::isAbsolute(path) && !IsTrash(path) && CreateFolderPath(path)) {
        // Writing is tried out with a real file rather than derived from permissions. If the file
        // can't be deleted again, the folder counts as not writable, too.
        const auto file = createTempFile(path, "KPXtest");
        if (file && deleteFile(*file)) return true;
    }
    AppMessageBox(owner, formatText(GetAppText(KPX5Res_ids::FolderNotWritable), {path}), MB_OK | MB_ICONERROR);
    return false;
}

bool IsExistingFile(const std::string& path) {
    const auto info = fileInfo(path);
    return info && !info->isFolder();
}

bool IsJpegFile(std::string_view path) {
    constexpr const char* extensions[] = {".jpg", ".jpeg", ".jpe", ".jfif"};
    return std::ranges::any_of(extensions, [&](const char* each) { return path::hasExtension(path, each); });
}

bool IsJpegOrTiffFile(std::string_view path) {
    return IsJpegFile(path) || path::hasExtension(path, ".tif") || path::hasExtension(path, ".tiff");
}

std::string ReplaceExtension(std::string_view path, std::string_view extension) {
    return path::withExtension(path, extension);
}

namespace {
// The result points to the one static record, which the next call overwrites, so callers copy what
// they need at once. The library is searched by index because a format's id needn't equal its
// position.
const KblFormatRecord* exportFormat(int id) {
    static KblFormatRecord record;
    for (int i = 0; i < KBLCountExportFormats(); ++i)
        if (KBLEnumerateExportFormats(i, &record) && record.id == id) return &record;
    return nullptr;
}
} // namespace

bool GetExportFormatExtension(std::string& out, int format) {
    const KblFormatRecord* record = exportFormat(format);
    // For an unknown format, `out` keeps its former value.
    if (record) out = record->extension;
    return record;
}

bool GetExportFormatDescription(std::string& out, int format) {
    const KblFormatRecord* record = exportFormat(format);
    if (record) out = record->name;
    return record;
}
