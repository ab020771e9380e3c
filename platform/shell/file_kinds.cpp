/*
 * Tells the type name and icon of a file by its name alone. kindOfName() reduces the name to a key
 * and looks into a cache shared by all threads; only for a new key does lookUp() ask the desktop
 * service. iconOf() then derives the icon from the content type. If no type is known, the text is
 * made from the extension. Folders and volumes don't use the cache.
 */
#include "platform/shell/file_kinds.h"

#include <mutex>
#include <unordered_map>

#include "Platform_shell_ids.h"
#include "platform/base/path.h"
#include "platform/base/text.h"
#include "platform/shell/desktop_service.h"
#include "platform/windows/resources.h"
#include "platform/windows/style.h"

namespace {
constexpr size_t mostRemembered = 2000; // limits the cache, since any text can be an extension

// Compares only the beginning, so "application/vnd." covers a whole family of types. Anything
// unlisted gets the plain file icon.
FileIcon iconOf(std::string_view type) {
    static constexpr struct {
        std::string_view start;
        FileIcon icon;
    } icons[] = {
        {"image/", FileIcon::Picture},
        {"video/", FileIcon::Film},
        {"audio/", FileIcon::Sound},
        {"application/ogg", FileIcon::Sound},
        {"application/pdf", FileIcon::Document},
        {"application/postscript", FileIcon::Document},
        {"application/vnd.", FileIcon::Document},
        {"application/msword", FileIcon::Document},
        {"application/zip", FileIcon::Archive},
        {"application/gzip", FileIcon::Archive},
        {"application/x-tar", FileIcon::Archive},
        {"application/x-compressed-tar", FileIcon::Archive},
        {"application/x-7z-compressed", FileIcon::Archive},
        {"application/x-executable", FileIcon::Program},
        {"application/x-sharedlib", FileIcon::Program},
        {"text/", FileIcon::Text},
    };
    for (const auto& each : icons)
        if (type.starts_with(each.start)) return each.icon;
    return FileIcon::File;
}

// Cuts at a character's border, since the first letter may have several bytes.
std::string withCapital(const std::string& text) {
    size_t end = nextBorder(text, 0);
    return upperText(text.substr(0, end)) + text.substr(end);
}

FileKind lookUp(const std::string& name) {
    DesktopService* service = openDesktopService();
    ContentType type = service ? service->typeOfName(name) : ContentType{};
    std::string extension = displayText(path::extension(name));
    if (!type.name.empty()) return {withCapital(type.description), iconOf(type.name)};
    // Less than two bytes means no extension, or only a dot.
    if (extension.size() < 2) return {LoadString(platformResources(), Platform_ids::FileText), FileIcon::File};
    return {FormatString(platformResources(), Platform_ids::TypedFileText, upperText(extension.substr(1))),
            FileIcon::File};
}
} // namespace

FileKind kindOfName(std::string_view fileName) {
    static std::mutex lock;
    // Never deleted, so that it can still be used while the program ends.
    static auto* known = new std::unordered_map<std::string, FileKind>;
    // In lower case, so that "A.JPG" and "b.jpg" share an entry.
    std::string key = lowerText(path::extension(fileName));
    if (key.empty()) key = fileName; // "Makefile"
    {
        std::lock_guard guard(lock);
        if (auto found = known->find(key); found != known->end()) return found->second;
    }
    // Asked without the lock, so a slow service doesn't block other threads. Two of them may look
    // up the same key; emplace() then keeps the first answer. The "x" turns ".jpg" into a name
    // with an extension, as ".jpg" alone would be a hidden file.
    FileKind kind = lookUp(key.starts_with('.') ? "x" + key : key);
    std::lock_guard guard(lock);
    if (known->size() >= mostRemembered) known->clear();
    return known->emplace(key, kind).first->second;
}

bool isPicture(std::string_view fileName) {
    const FileIcon icon = kindOfName(fileName).icon;
    return icon == FileIcon::Picture || icon == FileIcon::Film;
}

std::string folderTypeName(FileIcon icon) {
    // Stays for icons without a case below, such as Home or Album.
    UINT text = Platform_ids::FolderText;
    switch (icon) {
    case FileIcon::Computer: text = Platform_ids::ComputerText; break;
    case FileIcon::Trash: text = Platform_ids::TrashText; break;
    case FileIcon::Disk: text = Platform_ids::DiskText; break;
    case FileIcon::RemovableDisk: text = Platform_ids::RemovableDiskText; break;
    case FileIcon::CameraCard: text = Platform_ids::CameraCardText; break;
    case FileIcon::Disc: text = Platform_ids::DiscText; break;
    case FileIcon::NetworkFolder: text = Platform_ids::NetworkFolderText; break;
    default: break;
    }
    return LoadString(platformResources(), text);
}
