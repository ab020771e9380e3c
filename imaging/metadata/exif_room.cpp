/*
 * Builds a block of Exif data in memory while keeping a list of the free gaps in it. If the
 * maker's note should stay where it was, keepPlace must reserve its position first, as it replaces
 * the list of gaps. Directories are then reserved with place, which makes their addresses known
 * before their contents, and filled with write, which puts longer values into further gaps. At the
 * end, block adds the header.
 */
#include "imaging/metadata/exif_room.h"

#include <algorithm>

#include "imaging/metadata/exif_tags.h"
#include "imaging/metadata/maker_notes.h"

// The old position is remembered even if the note can't stay there, since addNote needs it to
// adapt the moved note. For 69 bytes at 600, the free space continues at 670.
void ExifRoom::keepPlace(const ExifTagEntry& entry, uint32_t at) {
    noteWasAt = at;
    const uint64_t end = uint64_t(at) + entry.data.size();
    if (at < 8 || entry.data.size() <= 4 || end > longestExifBlock) return;
    noteAt = at;
    gaps = {{uint32_t(end + end % 2), UINT32_MAX}};
    if (at > 8) gaps.emplace(8, at);
    put(at, entry.data);
}

// Values are aligned to even positions.
uint32_t ExifRoom::take(size_t size) {
    // The last gap reaches to UINT32_MAX, so the search finds a place for sizes that occur here.
    const auto gap = std::ranges::find_if(gaps, [&](const auto& one) { return one.second - one.first >= size; });
    const auto [begin, end] = *gap;
    gaps.erase(gap);
    const uint32_t rest = begin + uint32_t(size + size % 2);
    if (rest < end) gaps.emplace(rest, end);
    return begin;
}

void ExifRoom::put(uint32_t at, std::span<const uint8_t> data) {
    if (at + data.size() > bytes.size()) bytes.resize(at + data.size());
    std::ranges::copy(data, bytes.begin() + ptrdiff_t(at));
}

uint32_t ExifRoom::add(std::span<const uint8_t> data) {
    const uint32_t at = take(data.size());
    put(at, data);
    return at;
}

uint32_t ExifRoom::place(const dsDoubleList<ExifTagEntry>& directory) {
    // 2 bytes for the number of entries, 12 for each entry and 4 for the address of the next
    // directory.
    return directory.empty() ? 0 : take(6 + directory.size() * 12);
}

uint32_t ExifRoom::addNote(const ExifTagEntry& entry) {
    if (noteAt) return noteAt;
    const uint32_t at = add(entry.data);
    moveMakerNote(std::span(bytes).subspan(at, entry.data.size()), noteWasAt, at);
    return at;
}

void ExifRoom::write(dsDoubleList<ExifTagEntry> directory, uint32_t at, uint32_t next) {
    if (at == 0) return;
    // TIFF requires ascending tags.
    std::ranges::stable_sort(directory, {}, &ExifTagEntry::tag);
    TiffWriter table(bigEndian);
    table.put(uint32_t(directory.size()), 2);
    for (const ExifTagEntry& entry : directory) {
        table.putHead(entry);
        if (entry.data.size() <= 4) {
            table.put(entry, 4);
            continue;
        }
        TiffWriter data(bigEndian);
        data.put(entry, entry.data.size());
        table.put(entry.tag == makerNoteTag ? addNote(entry) : add(data.bytes), 4);
    }
    table.put(next, 4);
    put(at, table.bytes);
}

std::vector<uint8_t> ExifRoom::block(uint32_t firstDirectory) {
    TiffWriter head(bigEndian);
    head.bytes = {'E', 'x', 'i', 'f', 0, 0, uint8_t(bigEndian ? 'M' : 'I'), uint8_t(bigEndian ? 'M' : 'I')};
    head.put(42, 2);
    head.put(firstDirectory, 4);
    // The first 8 of `bytes` only keep the place of the TIFF header, so that addresses equal
    // indices.
    head.bytes.insert(head.bytes.end(), bytes.begin() + 8, bytes.end());
    return std::move(head.bytes);
}
