#include "photo_browser/files/list_files.h"

#include <filesystem>

#include "KPX5Res_hand_over_ids.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/message_boxes.h"
#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/base/process.h"
#include "platform/base/replace_file.h"
#include "platform/base/time.h"
#include "platform/windows/format_text.h"

namespace {
constexpr uint64_t day = 24ull * 3600 * 10'000'000; // in units of FILETIME

std::string listFolderPath() { return path::join(cacheFolder(), "lists"); }

void removeOldLists() {
    const auto files = listFolder(listFolderPath());
    if (!files) return;
    for (const FileInfo& file : *files)
        if (file.written.ticks + day < currentFileTime().ticks)
            (void)deleteFile(path::join(listFolderPath(), file.name));
}

void append(std::string& bytes, uint32_t number) {
    for (int shift = 0; shift < 32; shift += 8)
        bytes += char(number >> shift);
}
} // namespace

Result<std::string> WriteListFile(std::string_view prefix, std::string_view extension, std::string_view content) {
    if (const auto made = createFolders(listFolderPath()); !made) return made.error();
    removeOldLists();
    const auto name = createTempFile(listFolderPath(), prefix, extension);
    if (!name) return name.error();
    auto file = File::open(*name, FileMode::readWrite);
    Result<void> written = file ? file->write(content) : file.error();
    if (written) written = file->close();
    if (written) return *name;
    (void)deleteFile(*name);
    return written.error();
}

Result<std::string> WriteNamedList(const std::string& name, std::string_view content) {
    if (const auto made = createFolders(listFolderPath()); !made) return made.error();
    removeOldLists();
    const std::string path = path::join(listFolderPath(), name);
    using enum std::filesystem::perms;
    std::error_code ignored; // file systems may not support permissions
    // ReplaceFile refuses read-only files.
    std::filesystem::permissions(path, owner_read | owner_write, ignored);
    auto file = ReplaceFile::openPrivate(path);
    if (!file) return file.error();
    (void)file->write(content);
    std::filesystem::permissions(file->temporaryPath(), owner_read, ignored);
    const auto written = file->commit();
    return written ? Result<std::string>(path) : written.error();
}

std::string TransferListContent(const std::vector<std::string>& files) {
    constexpr uint32_t magic = 0xF0701AB5;
    std::string paths;
    for (const std::string& file : files)
        paths.append(file).append(1, '\0');
    paths += '\0';
    std::string content;
    append(content, magic);
    append(content, uint32_t(paths.size()));
    return content + paths;
}

bool StartWithList(HWND owner, const std::string& program, const std::string& list,
                   std::vector<std::string> arguments) {
    if (!list.empty()) arguments.insert(arguments.begin(), "/files:" + list);
    const bool isThere = fileExists(path::join(programFolder(), program));
    if (isThere && Process::start(program, arguments)) return true;
    if (!list.empty()) (void)deleteFile(list);
    const UINT reason = isThere ? KPX5Res_ids::ProgramNotStarted : KPX5Res_ids::ProgramMissing;
    AppMessageBox(owner, formatText(GetAppText(reason), {program}));
    return false;
}

bool PrintList(HWND owner, std::string_view lines) {
    const auto list = WriteListFile("KPXPRN", ".tmp", lines);
    if (list) return StartWithList(owner, "KPXPrint5", *list);
    AppMessageBox(owner, list.error().text);
    return false;
}
