/*
 * Turns the TIFF structure of Exif data into a CImageExifData. parseExifBlock() and readTiffExif()
 * both lead to readExif(), which catches errors, restores the position of the stream and uses
 * ExifReader, or bigTiffOrientation() for BigTIFF files. ExifReader follows the first directory to
 * those for the camera, interoperability, place and preview, and sends each tag through take(),
 * which guards the total size. previewOf() is independent of this and collects only the thumbnail
 * of a block.
 */
#include <algorithm>
#include <cstring>

#include "imaging/core/image_info.h"
#include "imaging/metadata/big_tiff.h"
#include "imaging/metadata/exif_tags.h"
#include "imaging/metadata/maker_notes.h"
#include "imaging/metadata/tiff_file.h"
#include "imaging/metadata/used_ranges.h"

namespace {
// UTF-16 comments have the byte order of the file, unless they begin with a byte order mark.
void settleComment(ExifTagEntry& entry, bool bigEndian) {
    if (!isWideComment(entry)) return;
    const auto text = std::span(entry.data).subspan(8);
    // The sum 0x1FD is only possible with one FE and one FF, so this finds both byte order marks;
    // the first byte then tells which one it is.
    if (text.size() >= 2 && text[0] + text[1] == 0xFE + 0xFF) bigEndian = text[0] == 0xFE;
    if (bigEndian) swapValues(ExifType::shortNumber, text);
}

// tiff: the first directory also describes how the pixels are stored.
enum class Container { block, tiff };
} // namespace

class ExifReader {
public:
    ExifReader(ByteStream& stream, Container container, MakerNotes notes)
        : container(container)
        , keepsNote(notes == MakerNotes::all || KblExifGetKeepMakerNote())
        , stream(stream)
        , tiff(stream)
        , room(stream.size()) {}

    // page is the place where the offset of a directory is stored, not the directory itself. It is
    // replaced by the place for the following page, or 0 after the last one.
    std::shared_ptr<CImageExifData> read(uint64_t& page) {
        auto result = std::make_shared<CImageExifData>();
        const TiffFile::Directory first = tiff.directoryNamedAt(tiff.start + page);
        page = first.next ? first.nextPlace - tiff.start : 0;
        for (const TiffFile::Entry& entry : first.entries)
            if (container == Container::tiff ? describesPicture(entry.tag) : !leadsElsewhere(entry.tag))
                take(entry, result->image);
        const TiffFile::Directory camera = tiff.directory(first.value(cameraTag));
        ExifOrigin& origin = result->origin.emplace(ExifOrigin{.bigEndian = tiff.isBigEndian()});
        for (const TiffFile::Entry& entry : camera.entries) {
            const bool makerNote = entry.tag == makerNoteTag && entry.isOutside();
            // The link to the interoperability directory is only an offset; its tags are read
            // separately below.
            if (entry.tag == interoperabilityTag || (makerNote && !keepsNote)) continue;
            if (!take(entry, result->exif) || !makerNote) continue;
            origin.makerNoteAt = entry.value;
            // take() has just appended the note, so it is the last element.
            if (container == Container::block) takeRest(result->exif.back().data, entry.value);
        }
        for (const TiffFile::Entry& entry : tiff.directory(camera.value(interoperabilityTag)).entries)
            take(entry, result->interoperability);
        for (const TiffFile::Entry& entry : tiff.directory(first.value(placeTag)).entries)
            take(entry, result->gps);
        // In a TIFF file the next directory is another page and not a thumbnail, so it is not
        // followed.
        for (const TiffFile::Entry& entry : tiff.directory(container == Container::tiff ? 0 : first.next).entries)
            if (!leadsElsewhere(entry.tag)) take(entry, result->preview);
        // A preview or interoperability tags alone don't count as Exif data.
        const bool empty = result->image.empty() && result->exif.empty() && result->gps.empty();
        return empty ? nullptr : result;
    }

private:
    // If a tag can't be read, only this tag is skipped. Tags can share their data, but their total size is limited to
    // that of the file.
    bool take(const TiffFile::Entry& entry, dsDoubleList<ExifTagEntry>& list) {
        // With 10,000 bytes of room, a tag of 6000 bytes leaves 4000, and a second one that shares
        // the same data is refused. This keeps a small file from filling the memory.
        if (entry.size() > room || (entry.isOutside() && entry.value >= 0x80000000)) return false;
        try {
            ExifTagEntry loaded = tiff.load(entry);
            settleComment(loaded, tiff.isBigEndian());
            list.push_back(std::move(loaded));
            room -= entry.size();
            return true;
        } catch (KxlError) {
            return false;
        }
    }

    // Some notes refer to data behind their end that no other tag includes. Appends these data to the note.
    void takeRest(std::vector<uint8_t>& note, uint32_t at) {
        if (isWholeMakerNote(note, at)) return;
        // The rest reaches to the next data in use or to the end of the stream. If the note ends
        // at 1500 and the next data begin at 1800, 300 bytes are read, and zeros at their end are
        // dropped.
        const uint64_t end = tiff.start + at + note.size(),
                       next = std::min(UsedRanges(tiff).nextFrom(end), stream.size());
        if (next <= end) return;
        stream.seek(end);
        std::vector<uint8_t> rest = stream.readBlock(size_t(next - end));
        while (!rest.empty() && rest.back() == 0)
            rest.pop_back();
        note.insert(note.end(), rest.begin(), rest.end());
    }

    const Container container;
    const bool keepsNote;
    ByteStream& stream;
    TiffFile tiff;
    uint64_t room;
};

static std::shared_ptr<CImageExifData> readExif(ByteStream& tiff, Container container, uint64_t& page,
                                                MakerNotes notes) {
    const uint64_t start = tiff.position();
    std::shared_ptr<CImageExifData> exif;
    errorOf([&] {
        const bool isBig = container == Container::tiff && isBigTiff(tiff);
        exif = isBig ? bigTiffOrientation(tiff, page) : ExifReader(tiff, container, notes).read(page);
    });
    // Also done after an error, so that the caller can go on reading from where it was.
    tiff.seek(start);
    return exif;
}

std::shared_ptr<CImageExifData> readTiffExif(ByteStream& tiff, uint64_t& page, MakerNotes notes) {
    // A page of 0 means that the last call reached the end, so callers can repeat the call with
    // the same variable.
    return page ? readExif(tiff, Container::tiff, page, notes) : nullptr;
}

std::shared_ptr<CImageExifData> readTiffExif(ByteStream& tiff) {
    uint64_t page = firstTiffPage;
    return readTiffExif(tiff, page);
}

std::shared_ptr<CImageExifData> parseExifBlock(std::span<const uint8_t> block, MakerNotes notes) {
    // 14 bytes are the 6 in front and the 8 of a TIFF header.
    if (block.size() < 14 || std::memcmp(block.data(), "Exif\0", 5) != 0) return nullptr;
    MemoryStream stream(block.subspan(6));
    uint64_t first = firstTiffPage;
    return readExif(stream, Container::block, first, notes);
}

ExifPreview previewOf(std::span<const uint8_t> block) {
    ExifPreview preview;
    const KxlError error = errorOf([&] {
        // subspan() must not begin behind the end, hence the minimum for blocks under 6 bytes.
        MemoryStream stream(block.subspan(std::min<size_t>(block.size(), 6)));
        TiffFile tiff(stream);
        for (const TiffFile::Entry& entry : tiff.directory(tiff.firstDirectory().next).entries)
            preview.tags.push_back(tiff.load(entry));
        const auto find = [&](int tag) { return std::ranges::find(preview.tags, tag, &ExifTagEntry::tag); };
        // A thumbnail is either one piece with its own offset and size, or a list of strips that
        // are joined in order.
        const bool whole = find(thumbnailOffsetTag) != preview.tags.end();
        const auto offsets = find(whole ? thumbnailOffsetTag : stripOffsetsTag);
        const auto sizes = find(whole ? thumbnailSizeTag : stripSizesTag);
        for (size_t i = 0; offsets != preview.tags.end() && sizes != preview.tags.end() && i < sizes->count(); ++i) {
            stream.seek(offsets->word(i));
            const std::vector<uint8_t> part = stream.readBlock(sizes->word(i));
            // Strips may overlap, so their sum could be far larger than the block. Checking before
            // each one is added limits the picture to less than about twice the block.
            if (part.size() != sizes->word(i) || preview.picture.size() > block.size()) throw KxlError::damaged;
            preview.picture.insert(preview.picture.end(), part.begin(), part.end());
        }
    });
    // After any error the tags are dropped too, so no partial preview is returned.
    return error == KxlError::none ? preview : ExifPreview();
}
