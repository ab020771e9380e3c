/*
 * Lists the members of a ZIP archive once, when it is opened, and unpacks them on demand with
 * minizip. open() walks through the entries and hands each to State::add(), which keeps name and
 * position under the same index. read() turns a member's address back into that index, goes to the
 * position and lets readCurrent() unpack. All of this moves the current entry of one shared file
 * handle, even in const methods.
 */
#include "common/packing/zip_archive.h"

#include <unzip.h>

#include <algorithm>

#include "platform/base/text.h"

struct ZipArchive::State {
    ~State() {
        if (file) unzClose(file);
    }
    unzFile file = nullptr;
    std::vector<ZipMember> members;
    std::vector<unz64_file_pos> places;

    void add(const unz_file_info64& info, std::string_view bytes);
    Result<std::string> readCurrent(uint64_t limit);
};

namespace {
constexpr uLong utf8Names = 1 << 11;
constexpr size_t longestName = 65536; // the limit of the ZIP format

// Expects "/" as the separator, so add() replaces backslashes first. Only a whole part ".."
// counts: "a/../b" gives "a", then "..", and is refused, while "a..b" passes.
bool leadsOut(std::string_view name) {
    if (name.empty() || name[0] == '/' || (name.size() > 1 && name[1] == ':')) return true;
    for (size_t at = 0; at <= name.size();) {
        size_t end = std::min(name.find('/', at), name.size());
        if (name.substr(at, end - at) == "..") return true;
        at = end + 1;
    }
    return false;
}

Error damaged(std::string_view what) {
    return {ZipArchive::damagedContent, "\"" + displayText(what) + "\" is damaged"};
}
} // namespace

void ZipArchive::State::add(const unz_file_info64& info, std::string_view bytes) {
    // Many programs write UTF-8 names without setting the flag for them.
    bool isText = info.flag & utf8Names || isUtf8(bytes);
    std::string name = toUtf8(bytes, isText ? CP_UTF8 : 437);
    std::ranges::replace(name, '\\', '/');
    unz64_file_pos place;
    // Both vectors grow together or not at all, since read() uses one index for them.
    if (leadsOut(name) || unzGetFilePos64(file, &place) != UNZ_OK) return;
    members.push_back({std::move(name), info.uncompressed_size});
    places.push_back(place);
}

Result<ZipArchive> ZipArchive::open(const std::string& path) {
    auto state = std::make_unique<State>();
    state->file = unzOpen64(path.c_str());
    if (!state->file) return Error{UNZ_BADZIPFILE, "\"" + displayText(path) + "\" can't be read as a ZIP archive"};
    std::string name(longestName, '\0');
    int result = unzGoToFirstFile(state->file);
    for (; result == UNZ_OK; result = unzGoToNextFile(state->file)) {
        unz_file_info64 info = {};
        result = unzGetCurrentFileInfo64(state->file, &info, name.data(), name.size(), nullptr, 0, nullptr, 0);
        if (result != UNZ_OK) break;
        state->add(info, std::string_view(name).substr(0, info.size_filename));
    }
    // A walk that stops for another reason than the end of the list gives an error, not a partial
    // list.
    if (result != UNZ_END_OF_LIST_OF_FILE) return damaged(path);
    return ZipArchive(std::move(state));
}

ZipArchive::ZipArchive(std::unique_ptr<State> state)
    : state(std::move(state)) {}
ZipArchive::ZipArchive(ZipArchive&&) noexcept = default;
ZipArchive& ZipArchive::operator=(ZipArchive&&) noexcept = default;
ZipArchive::~ZipArchive() = default;

const std::vector<ZipMember>& ZipArchive::members() const { return state->members; }

const ZipMember* ZipArchive::find(std::string_view name) const {
    auto found =
        std::ranges::find_if(state->members, [&](const auto& member) { return equalNoCase(member.name, name); });
    return found == state->members.end() ? nullptr : &*found;
}

Result<std::string> ZipArchive::read(const ZipMember& member, uint64_t limit) const {
    // The member must be an element of members() of this archive; a copy has an address outside
    // the vector and would give a meaningless index.
    size_t index = size_t(&member - state->members.data());
    if (unzGoToFilePos64(state->file, &state->places[index]) != UNZ_OK || unzOpenCurrentFile(state->file) != UNZ_OK)
        return damaged(member.name);
    auto content = state->readCurrent(limit);
    // Comes before the checks, so that the entry is closed even if reading failed; closing also
    // reports a wrong checksum.
    bool whole = unzCloseCurrentFile(state->file) == UNZ_OK;
    if (!content || !whole) return damaged(member.name);
    return content;
}

// The stated size is only a hint: memory is allocated for the bytes that are actually read.
Result<std::string> ZipArchive::State::readCurrent(uint64_t limit) {
    std::string content;
    while (content.size() < limit) {
        // Full reads double the content: 4096 bytes, then 4096, 8192, 16384 and so on, with at
        // most 64 MiB at once and nothing beyond the limit. With a limit of 10, the first room is
        // 10.
        size_t before = content.size(),
               room = size_t(std::min<uint64_t>(std::max<size_t>(4096, before), limit - before));
        room = std::min<size_t>(room, 64 << 20);
        content.resize(before + room);
        int count = unzReadCurrentFile(file, content.data() + before, unsigned(room));
        if (count < 0) return Error{count, {}};
        content.resize(before + size_t(count));
        if (count == 0) break;
    }
    return content;
}
