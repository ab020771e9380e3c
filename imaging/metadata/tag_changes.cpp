/*
 * Edits TIFF directories directly in their stream. TagChanger sorts the changes by directory and
 * rewrites the camera directory first, then the first directory, then the address in the header,
 * because each of these stores the position of the one before. Values and directories stay where
 * they are if they fit into space that belongs to them alone; otherwise they are appended and the
 * old space is cleared, or left untouched if it is shared.
 */
#include "imaging/metadata/tag_changes.h"

#include <algorithm>

#include "imaging/metadata/exif_tags.h"
#include "imaging/metadata/tiff_file.h"
#include "imaging/metadata/used_ranges.h"

namespace {
using Range = UsedRanges::Range;

class TagChanger {
public:
    explicit TagChanger(ByteStream& stream)
        : stream(stream)
        , tiff(stream)
        , used(tiff) {}

    void run(const std::vector<TagChange>& changes) {
        std::vector<ExifTagEntry> ofImage, ofCamera;
        for (const TagChange& change : changes)
            (change.place == TagChange::Image ? ofImage : ofCamera).push_back(change.entry);
        const uint32_t camera = wholeDirectory(tiff.firstOffset()).value(cameraTag), now = rewrite(camera, ofCamera);
        // The first directory changes only if the camera directory was moved, created or emptied.
        // Position 0 means that it is gone, so the tag that points to it is removed with an entry
        // without data.
        if (now != camera)
            ofImage.push_back(now ? ExifTagEntry::number(cameraTag, ExifType::longNumber, now)
                                  : ExifTagEntry{cameraTag, ExifType::longNumber, {}});
        const uint32_t first = rewrite(tiff.firstOffset(), ofImage);
        // The header holds the address of the first directory in its bytes 4 to 7, counted from
        // tiff.start, which isn't 0 in an Exif block.
        if (first != tiff.firstOffset()) tiff.write32(tiff.start + 4, first);
    }

private:
    struct Row { // an entry in the form in which it is stored
        uint16_t tag = 0;
        std::vector<uint8_t> bytes;
    };

    TiffFile::Directory wholeDirectory(uint32_t at) {
        TiffFile::Directory directory = tiff.directory(at);
        constexpr uint32_t headSize = 8; // a directory inside the header would overwrite its own address
        // 0 stands for a missing directory and passes, so that rewrite can create one.
        if (at != 0 && (at < headSize || directory.nextPlace > stream.size())) throw KxlError::damaged;
        return directory;
    }

    // Returns the new position of the directory, which is moved to the end if it has become larger; 0 if it is empty.
    uint32_t rewrite(uint32_t at, const std::vector<ExifTagEntry>& changes) {
        // Comes before the return for empty changes, so that damage is reported even then.
        const TiffFile::Directory before = wholeDirectory(at);
        if (changes.empty()) return at;
        std::vector<Row> rows;
        // Entries are copied as raw bytes. Offsets in unchanged ones stay valid because their data
        // aren't moved.
        for (const TiffFile::Entry& entry : before.entries) {
            stream.seek(entry.place);
            rows.push_back({entry.tag, stream.readBlock(12)});
        }
        for (const ExifTagEntry& change : changes)
            apply(change, before.find(change.tag), rows);
        // An empty directory that has a successor must stay, as it holds the link to it.
        if (rows.empty() && before.next == 0) return 0;

        // A table has 2 bytes for the count, 12 for each entry and 4 for the next address: 42
        // bytes for 3 entries.
        TiffWriter table(tiff.isBigEndian());
        table.put(uint32_t(rows.size()), 2);
        for (const Row& row : rows)
            table.bytes.insert(table.bytes.end(), row.bytes.begin(), row.bytes.end());
        table.put(before.next, 4);
        const Range room{tiff.start + at, tiff.start + at + 6 + before.entries.size() * 12};
        // Some cameras omit the offset of the next directory and store data there.
        const bool isFree = at != 0 && used.isOneOwners(room);
        // Example: with 3 entries before, 2 need 30 of the 42 bytes and stay in place, while 4
        // need 54 and are appended.
        const bool fits = isFree && table.bytes.size() <= room.size();
        if (isFree) put(room, fits ? table.bytes : std::vector<uint8_t>());
        return fits ? at : append(table.bytes);
    }

    void apply(const ExifTagEntry& change, const TiffFile::Entry* old, std::vector<Row>& rows) {
        Range room;
        // Old data may be overwritten only if they lie outside the entry, within the stream, and
        // belong to no other owner.
        if (old && old->isOutside()) {
            const Range own{tiff.start + old->value, tiff.start + old->value + old->size()};
            if (own.end <= stream.size() && used.isOneOwners(own)) room = own;
        }
        const auto place = std::ranges::find(rows, change.tag, &Row::tag);
        // Removal clears the old data too; for a tag that doesn't exist, the rows stay as they
        // are.
        if (change.data.empty()) {
            put(room, {});
            if (place != rows.end()) rows.erase(place);
            return;
        }
        Row row{change.tag, rowOf(change, room)};
        // A new tag goes before the first larger one, since TIFF wants entries in ascending order:
        // 274 goes between 271 and 282.
        if (place != rows.end())
            *place = std::move(row);
        else
            rows.insert(std::ranges::find_if(rows, [&](const Row& one) { return one.tag > change.tag; }),
                        std::move(row));
    }

    std::vector<uint8_t> rowOf(const ExifTagEntry& entry, Range room) {
        TiffWriter row(tiff.isBigEndian()), data(tiff.isBigEndian());
        row.putHead(entry);
        // TIFF stores values of up to 4 bytes in the entry itself, so old data outside it are no
        // longer needed.
        if (entry.data.size() <= 4) {
            put(room, {});
            row.put(entry, 4);
            return std::move(row.bytes);
        }
        data.put(entry, entry.data.size());
        // Example: where 10 bytes were, 6 new ones are written with 4 zeros after them; 20 new
        // ones are appended and all 10 old bytes become zero.
        const bool fits = data.bytes.size() <= room.size();
        put(room, fits ? data.bytes : std::vector<uint8_t>());
        row.put(fits ? uint32_t(room.begin - tiff.start) : append(data.bytes), 4);
        return std::move(row.bytes);
    }

    // Fills the remaining space with zeros, so that removed data can't be recovered.
    void put(Range room, std::vector<uint8_t> bytes) {
        // Would cut off bytes that are longer than room, so callers must check the size first.
        bytes.resize(size_t(room.size()));
        stream.seek(room.begin);
        stream.write(bytes.data(), bytes.size());
    }

    uint32_t append(const std::vector<uint8_t>& bytes) {
        // Directories must begin at even positions.
        const uint64_t size = stream.size() - tiff.start, at = size + size % 2;
        // TIFF addresses have 32 bits and count from tiff.start.
        if (at + bytes.size() > UINT32_MAX) throw KxlError::write;
        stream.seek(tiff.start + size);
        if (size % 2) stream.putByte(0);
        stream.write(bytes.data(), bytes.size());
        return uint32_t(at);
    }

    ByteStream& stream;
    TiffFile tiff;
    const UsedRanges used;
};
} // namespace

void changeTags(ByteStream& tiff, const std::vector<TagChange>& changes) { TagChanger(tiff).run(changes); }

std::vector<uint8_t> changedBlock(std::span<const uint8_t> block, const std::vector<TagChange>& changes) {
    constexpr uint8_t head[] = {'E', 'x', 'i', 'f', 0, 0, 'I', 'I', 42, 0, 0, 0, 0, 0};
    // The new header is little-endian and has 0 as the address of its first directory, so rewrite
    // appends one. With a single short image tag it lands at 8, right after the header.
    if (block.empty()) block = head;
    MemoryStream stream;
    stream.write(block.data(), block.size());
    // The TIFF data begin after the 6 bytes of "Exif", 0, 0, and their addresses count from there.
    stream.seek(6);
    changeTags(stream, changes);
    return stream.take();
}
