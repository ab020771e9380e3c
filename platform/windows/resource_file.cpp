/*
 * Reads the table of a resource library and looks up entries in it. parse() checks the range of
 * each entry and sorts them once, so find() can use a binary search and cut out the bytes without
 * further checks. The spans it returns point into the ResourceFile, so callers must keep that
 * alive while they use them.
 */
#include "platform/windows/resource_file.h"

#include <algorithm>
#include <tuple>

std::shared_ptr<const ResourceFile> ResourceFile::parse(std::vector<uint8_t> bytes) {
    constexpr uint32_t magic = 0x5345524B, version = 1; // "KRES"
    constexpr size_t entryBytes = 16;
    auto file = std::make_shared<ResourceFile>();
    file->bytes = std::move(bytes);
    ByteReader reader(file->bytes);
    if (reader.u32() != magic || reader.u32() != version) return nullptr;
    uint32_t count = reader.u32();
    // Checked before memory is reserved: with 40 bytes left, a count above 2 means damage.
    if (count > reader.left() / entryBytes) return nullptr;
    file->entries.reserve(count);
    for (uint32_t i = 0; i < count; ++i) {
        Entry entry{};
        entry.type = reader.u32();
        entry.id = reader.u32();
        entry.offset = reader.u32();
        entry.size = reader.u32();
        // The offset is compared first, so the subtraction can't wrap. In a file of 100 bytes,
        // offset 90 allows a size up to 10.
        if (entry.offset > file->bytes.size() || entry.size > file->bytes.size() - entry.offset) return nullptr;
        file->entries.push_back(entry);
    }
    auto key = [](const Entry& entry) { return std::tuple(entry.type, entry.id); };
    std::sort(file->entries.begin(), file->entries.end(),
              [&](const Entry& a, const Entry& b) { return key(a) < key(b); });
    return file;
}

std::span<const uint8_t> ResourceFile::find(Type type, uint32_t id) const {
    auto wanted = std::tuple(uint32_t(type), id);
    auto found = std::lower_bound(entries.begin(), entries.end(), wanted, [](const Entry& entry, const auto& key) {
        return std::tuple(entry.type, entry.id) < key;
    });
    // The search stops at the first entry that isn't smaller, which may be a different one.
    if (found == entries.end() || std::tuple(found->type, found->id) != wanted) return {};
    return std::span(bytes).subspan(found->offset, found->size);
}
