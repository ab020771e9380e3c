/*
 * Reads single members of an archive or a folder through the same calls. GetMemberSize() and
 * ReadMember() get the source from reader(), which opens it on demand, and refuse unsafe names;
 * extracting files and loading images build on these two. LoadDetails() copies details.ini out of
 * the package once and fills the fields behind the getters, which are empty before. Images are
 * decoded from the member's bytes in memory, through callbacks at the end.
 */
#include "photo_browser/base/template_package.h"

#include <algorithm>
#include <charconv>
#include <cstring>

#include "KPX5Res_program_ids.h"
#include "imaging/core/codec.h"
#include "imaging/core/formats.h"
#include "imaging/core/images.h"
#include "imaging/core/loading.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/file_helpers.h"
#include "photo_browser/base/folders.h"
#include "photo_browser/base/old_text.h"
#include "platform/base/file.h"
#include "platform/base/ini_file.h"
#include "platform/base/may_write.h"
#include "platform/base/path.h"
#include "platform/base/real_path.h"
#include "platform/base/replace_file.h"
#include "platform/base/temp_folder.h"
#include "platform/base/text.h"

namespace {
// Sizes after unpacking, since zeros are compressed to nearly nothing.
constexpr uint64_t largestMember = 256 << 20, largestPackage = 1 << 30;

// Puts the name below an invented root and checks where it ends up: "a/../b" becomes "/package/b"
// and passes, "../file" becomes "/file" and fails.
bool isSafeName(const std::string& name) {
    return !name.empty() && name.front() != '/' && name.find('\\') == std::string::npos &&
           path::isWithin(path::normalized("/package/" + name), "/package");
}

bool isTooLarge(const ZipArchive& archive) {
    // Counts down instead of adding up, so that enormous sizes can't overflow a sum. A total of
    // exactly the limit still passes.
    uint64_t left = largestPackage;
    for (const ZipMember& member : archive.members()) {
        if (member.size > left) return true;
        left -= member.size;
    }
    return false;
}

// The path of a member in a package that is a folder. "" for links, which unpacking the whole package skips, too.
std::string plainFile(const std::string& folder, const std::string& name) {
    // The two real paths differ as soon as a part of the name is a link. A link to the package
    // itself is resolved on both sides and therefore does no harm.
    const std::string file = path::normalized(path::join(folder, name));
    return realPath(file) == path::normalized(path::join(realPath(folder), name)) ? file : "";
}

std::vector<std::string> splitCategories(std::string_view text) {
    std::vector<std::string> found;
    while (!text.empty()) {
        // Without a further semicolon, the rest of the text is the last part. "Web; ;Album" gives
        // "Web" and "Album", since the blank part is trimmed to nothing.
        const size_t end = std::min(text.find(';'), text.size());
        if (const auto part = trimText(text.substr(0, end), " "); !part.empty()) found.emplace_back(part);
        // The last part has no semicolon to skip: for "Album", end + 1 would be 6, beyond the 5
        // characters left.
        text.remove_prefix(std::min(end + 1, text.size()));
    }
    return found;
}

// The file lies beside the package or, if the user may not write there, in a folder of the user with the same name.
std::string settingsFileOf(const std::string& package) {
    // For example, "/x/Closed/gallery.kht" gets "/x/Closed/gallery.ini" or, if that folder is
    // closed, "Closed/gallery.ini" in the user's folder.
    const std::string beside = package.substr(0, package.rfind('.')) + ".ini", folder = path::parent(beside);
    if (!folderExists(folder) || mayWrite(folder)) return beside;
    return path::join(path::join(GetAppDataFolder(), path::fileName(folder)), path::fileName(beside));
}

// Otherwise "/x/pack/" would get the settings file "/x/pack/.ini", inside the package. A single
// "/" stays.
std::string withoutSeparators(std::string path) {
    while (path.size() > 1 && path.back() == '/')
        path.pop_back();
    return path;
}
} // namespace

// The source of the members: the archive or, if empty, the folder.
struct CTemplatePackage::Reader {
    std::optional<ZipArchive> archive;
};

CTemplatePackage::CTemplatePackage(std::string path)
    : path(withoutSeparators(std::move(path))) {
    // Uses the member, as the parameter of the same name has been moved from. The place is chosen
    // only here, with the rights the user has at this moment.
    settingsFile = settingsFileOf(this->path);
    Open();
}

CTemplatePackage::~CTemplatePackage() {
    // Set only by ExtractAll() without a folder, so a folder given by the caller stays.
    if (!unpacked.empty()) DeleteFolderTree(unpacked);
    for (const HIMAGE image : {icon, preview})
        if (image) KBLDeleteImage(image);
}

bool CTemplatePackage::Open() {
    // Drops the old source first, so that a failed attempt leaves none instead of an outdated one.
    Close();
    if (folderExists(path)) {
        opened = std::make_unique<Reader>();
    } else if (auto archive = ZipArchive::open(path)) {
        opened = std::make_unique<Reader>();
        opened->archive = std::move(archive).value();
    }
    return opened != nullptr;
}

void CTemplatePackage::Close() { opened.reset(); }

const CTemplatePackage::Reader* CTemplatePackage::reader() const {
    // The cast is possible because Open() changes nothing but the mutable member. The returned
    // pointer is valid until the next Open() or Close().
    if (!opened) const_cast<CTemplatePackage*>(this)->Open();
    return opened.get();
}

int64_t CTemplatePackage::GetMemberSize(const std::string& name) const {
    const Reader* from = reader();
    if (!from || !isSafeName(name)) return -1;
    if (from->archive) {
        const ZipMember* member = from->archive->find(name);
        return member ? int64_t(member->size) : -1;
    }
    // A link or a folder counts as missing, like a name that doesn't exist.
    const auto info = fileInfo(plainFile(path, name));
    return info && !info->isFolder() ? int64_t(info->size) : -1;
}

std::string CTemplatePackage::ReadMember(const std::string& name) const {
    const Reader* from = reader();
    if (!from || !isSafeName(name)) return {};
    if (!from->archive) return readTextFile(plainFile(path, name), largestMember).valueOr({});
    const ZipMember* member = from->archive->find(name);
    // The size in the archive's directory is checked before anything is unpacked; the same limit
    // then applies to the unpacking itself.
    if (!member || member->size > largestMember) return {};
    std::string content = from->archive->read(*member, largestMember).valueOr({});
    // Content of another length is damaged and is dropped completely. An empty member gives ""
    // too; only GetMemberSize() tells the two apart.
    return content.size() == member->size ? content : std::string();
}

bool CTemplatePackage::ExtractFile(const std::string& name, const std::string& target) const {
    const int64_t size = GetMemberSize(name);
    if (size < 0) return false;
    const std::string content = ReadMember(name);
    // A failed read has 0 bytes and differs from any size above 0, so the target isn't touched.
    // For an empty member, 0 equals 0 and an empty file is written.
    return int64_t(content.size()) == size && replaceFile(target, content);
}

HIMAGE CTemplatePackage::LoadImageMember(const std::string& name, const std::string& alternative) const {
    // The alternative is used only if the first name is missing, not if that image is damaged. If
    // both are missing, the empty content leads to the result 0.
    const std::string& found = GetMemberSize(name) >= 0 || alternative.empty() ? name : alternative;
    return LoadImageFromMemory(ReadMember(found), KBLGetFormatFileNDA(found.c_str()));
}

bool CTemplatePackage::extractInto(const std::string& folder) const {
    const Reader* from = reader();
    // The total size is checked before the folder is created, so a package that is too large
    // leaves no trace.
    if (!from || (from->archive && isTooLarge(*from->archive)) || !CreatePath(folder)) return false;
    if (!from->archive) return bool(CopyFolderTree(path, folder));
    for (const ZipMember& member : from->archive->members()) {
        const std::string target = path::join(folder, member.name);
        const bool isFolder = member.name.ends_with('/');
        // An archive needn't have entries for its folders, so the parent of each file is created
        // as well.
        if (!CreatePath(isFolder ? target : path::parent(target))) return false;
        if (!isFolder && !ExtractFile(member.name, target)) return false;
    }
    return true;
}

std::string CTemplatePackage::ExtractAll(const std::string& folder) {
    if (!folder.empty()) return extractInto(folder) ? path::withSeparator(folder) : std::string();
    // Later calls unpack into the same temporary folder again.
    if (unpacked.empty()) unpacked = createTempFolder("KJS").valueOr({});
    if (unpacked.empty()) return {};
    return extractInto(unpacked) ? path::withSeparator(unpacked) : std::string();
}

void CTemplatePackage::LoadDetails() {
    // Copies only if there is no settings file yet, since a later copy would overwrite the user's
    // choices.
    if (!fileExists(settingsFile) && reader() && CreatePath(path::parent(settingsFile)))
        ExtractFile("details.ini", settingsFile);
    // If the file couldn't be written, read the values from the package.
    const IniText details(fileExists(settingsFile) ? readTextFile(settingsFile).valueOr({})
                                                   : ReadMember("details.ini"));
    // Each value is converted separately: the file may also contain newer values, such as the user's choices in UTF-8.
    const auto value = [&](const char* section, const char* key) {
        return FromOldText(details.value(section, key).value_or(""));
    };
    name = value("general", "name");
    description = value("general", "description");
    categories = splitCategories(value("general", "category"));
    const std::string count = value("preview", "images");
    // from_chars() leaves the number unchanged if it finds no digits, so this makes a missing
    // count 0, also when the details are loaded again.
    previewImages = 0;
    std::from_chars(count.data(), count.data() + count.size(), previewImages);
}

bool CTemplatePackage::MatchesCategory(const std::string& category) const {
    return category == GetAppText(KPX5Res_ids::AllTemplates) ||
           std::find(categories.begin(), categories.end(), category) != categories.end();
}

void CTemplatePackage::MergeCategories(std::vector<std::string>& list) const {
    const auto before = [](const std::string& a, const std::string& b) { return compareNoCase(a, b) < 0; };
    for (const std::string& category : categories) {
        // Finds the first entry that doesn't come before the category. An equal one can only be
        // there, and inserting there keeps the list sorted for the next search. With "web" in the
        // list, "Web" isn't added: the first spelling stays.
        const auto place = std::lower_bound(list.begin(), list.end(), category, before);
        if (place == list.end() || !equalNoCase(*place, category)) list.insert(place, category);
    }
}

HIMAGE CTemplatePackage::GetIcon() {
    // A failure isn't remembered, so the next call tries to load the image again.
    if (!icon) icon = LoadImageMember("icon.jpg", "icon.bmp");
    return icon;
}

HIMAGE CTemplatePackage::GetPreview() {
    if (!preview) preview = LoadImageMember("preview.jpg", "preview.bmp");
    return preview;
}

// ---- images from memory -------------------------------------------------------------------------------------------

namespace {
// Presents a string to the image library as a stream, whose handle points to this object. It only
// refers to the bytes, so the string must outlive the loading.
struct MemoryReader {
    const std::string& bytes;
    int64_t position = 0;

    static MemoryReader& of(tagSTREAMCB* stream) { return *static_cast<MemoryReader*>(stream->handle); }
    static int read(tagSTREAMCB* stream, void* buffer, int count) {
        MemoryReader& self = of(stream);
        const int64_t left = int64_t(self.bytes.size()) - self.position;
        // At position 8 of 10 bytes, a request for 4 gives 2. After a seek beyond the end, left is
        // negative and nothing is copied.
        const int64_t taken = std::clamp<int64_t>(count, 0, std::max<int64_t>(left, 0));
        if (taken > 0) memcpy(buffer, self.bytes.data() + self.position, size_t(taken));
        self.position += taken;
        return int(taken);
    }
    static int seek(tagSTREAMCB* stream, int64_t offset, int origin) {
        MemoryReader& self = of(stream);
        const int64_t start = origin == SEEK_SET ? 0 : origin == SEEK_CUR ? self.position : int64_t(self.bytes.size());
        int64_t target = 0;
        // A failed seek keeps the old position. Places beyond the end are allowed; read() then
        // returns 0.
        if (__builtin_add_overflow(start, offset, &target) || target < 0) return -1;
        self.position = target;
        return 0;
    }
    static int64_t tell(tagSTREAMCB* stream) { return of(stream).position; }
};
} // namespace

HIMAGE LoadImageFromMemory(const std::string& bytes, int format) {
    if (bytes.empty()) return 0;
    MemoryReader reader{bytes};
    tagSTREAMCB stream{MemoryReader::read, nullptr, MemoryReader::seek, MemoryReader::tell, &reader};
    return KblLoadImageFromStream(&stream, format, requestAll | requestTransparency, nullptr, nullptr, nullptr);
}
