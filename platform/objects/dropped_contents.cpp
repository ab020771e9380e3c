/*
 * Writes files that a data object offers only as names and bytes to temporary folders, and returns
 * their paths. hasDroppedContents() just queries the formats, while droppedContents() fetches the
 * list of names, then the bytes of each file. Each call with files gets a folder of its own, and a
 * static object deletes them at exit.
 */
#include "platform/objects/dropped_contents.h"

#include <cstdlib>
#include <filesystem>

#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/base/reader.h"
#include "platform/base/temp_folder.h"
#include "platform/base/text.h"
#include "platform/objects/clipboard.h"
#include "platform/objects/exchange_formats.h"

namespace {
// 72 + 260 = 332, so skipping to the name and reading it consumes exactly one descriptor.
constexpr size_t descriptorSize = 332, nameOffset = 72, nameSize = 260;

FORMATETC contentsFormat(LONG index) {
    FORMATETC format = formatFor(RegisterClipboardFormat("FileContents"));
    format.tymed = TYMED_HGLOBAL | TYMED_ISTREAM;
    format.lindex = index;
    return format;
}

// A new folder for each request, since names may be repeated.
class Folders {
public:
    ~Folders() {
        // The overload with an error code doesn't throw for a folder that can't be deleted.
        std::error_code ignored;
        for (const std::string& folder : made)
            std::filesystem::remove_all(folder, ignored);
    }
    std::string next() {
        const auto folder = createTempFolder("dropped-");
        return folder ? made.emplace_back(*folder) : std::string();
    }

private:
    std::vector<std::string> made;
};

std::vector<uint8_t> fetch(IDataObject& data, const FORMATETC& format) {
    STGMEDIUM medium;
    if (FAILED(data.GetData(&format, &medium))) return {};
    auto bytes = bytesOf(medium);
    ReleaseStgMedium(&medium);
    return bytes;
}
} // namespace

bool hasDroppedContents(IDataObject& data) {
    const FORMATETC group = formatFor(RegisterClipboardFormat("FileGroupDescriptor")), contents = contentsFormat(-1);
    return data.QueryGetData(&group) == S_OK && data.QueryGetData(&contents) == S_OK;
}

std::vector<std::string> droppedContents(IDataObject& data) {
    // Static, so that the returned paths outlive this call.
    static Folders folders;
    const auto group = fetch(data, formatFor(RegisterClipboardFormat("FileGroupDescriptor")));
    ByteReader reader(group);
    const uint32_t count = reader.u32();
    const std::string folder = count > 0 && !reader.failed() ? folders.next() : std::string();
    std::vector<std::string> paths;
    // The count comes from the source, so the bytes limit it, too: a count of 1000 with 664 bytes
    // left gives two files.
    for (uint32_t i = 0; i < count && !folder.empty() && reader.left() >= descriptorSize; ++i) {
        reader.skip(nameOffset);
        std::string_view name = reader.text(nameSize);
        name = name.substr(0, name.find('\0'));
        // Only the file name is used: the source must not be able to choose the folder.
        const std::string target = path::join(folder, path::fileName(name));
        // A single file is requested with -1, the index that hasDroppedContents() queries; several
        // are numbered from 0.
        const auto bytes = fetch(data, contentsFormat(count == 1 ? -1 : LONG(i)));
        auto file = File::open(target, FileMode::createNew);
        // A file that can't be written completely is left out, and the others still follow.
        if (file && file->write(bytes.data(), bytes.size()) && file->close()) paths.push_back(target);
    }
    return paths;
}
