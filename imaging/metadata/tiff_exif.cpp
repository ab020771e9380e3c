/*
 * Removes, reads, replaces and adds the metadata of TIFF pages while the pixels stay where they
 * are. Removal follows the chain of pages, shortens their directories in place and then zeros the
 * data that nothing kept overlaps. Adding appends the new data and a merged directory to the end
 * of the file and redirects the pointer that named the old directory. A page is therefore
 * identified by the position of that pointer, not by the offset of its directory. Existing tags
 * win when data are added, so replacing has to remove them first.
 */
#include "imaging/metadata/tiff_exif.h"

#include <algorithm>
#include <functional>
#include <set>

#include "imaging/codecs/foreign_texts.h"
#include "imaging/metadata/exif_tags.h"
#include "imaging/metadata/file_rewrite.h"
#include "imaging/metadata/jpeg_segments.h"
#include "imaging/metadata/maker_notes.h"
#include "imaging/metadata/tiff_file.h"

namespace {
// Half-open: `end` is the first position behind the range.
struct Range {
    uint64_t begin = 0, end = 0;
};

// Ranges of the file that must not be overwritten. Other data can overlap them if the file is damaged or stores equal
// values only once.
class KeptRanges {
public:
    void add(uint64_t begin, uint64_t size) { ranges.push_back({begin, begin + size}); }
    // Must be called after the last add() and before the first touch(). Example: 100-200 and
    // 120-130 are kept, so the second end becomes 200. Without that, touch() would miss that
    // 150-160 lies in the first range, since it looks at one range only.
    void settle() {
        std::ranges::sort(ranges, {}, &Range::begin);
        // Includes all previous ranges, so that touch() can search by the beginning.
        for (size_t i = 1; i < ranges.size(); ++i)
            ranges[i].end = std::max(ranges[i].end, ranges[i - 1].end);
    }
    bool touch(Range range) const {
        // The ranges before `behind` begin ahead of range.end. The last of them has the greatest
        // end, so it decides for all. Ranges that merely adjoin don't overlap.
        const auto behind = std::ranges::lower_bound(ranges, range.end, {}, &Range::begin);
        return behind != ranges.begin() && std::prev(behind)->end > range.begin;
    }

private:
    std::vector<Range> ranges;
};

// Tags in which other programs store author, keywords and place, too.
constexpr int foreignTags[] = {packetTag, recordsTag, resourcesTag};

bool isForeign(int tag) { return std::ranges::find(foreignTags, tag) != std::end(foreignTags); }

// Whether the tag describes the content of the picture, not its pixels or the file.
bool isAboutPicture(int tag) {
    // These tags stay because they concern the file or its display, such as resolution, page
    // number and white point.
    constexpr int ofFile[] = {orientationTag, 282, 283, 285, 296, 297, 305, dateOfChangeTag, 318, 319};
    const bool stays = std::ranges::find(ofFile, tag) != std::end(ofFile);
    return (describesPicture(tag) && !stays) || tag == cameraTag || tag == placeTag || isForeign(tag);
}

// Good for one run() only, since the page number and the collected ranges are never reset. The
// file must be at its beginning on construction, because TiffFile reads the header there.
class ExifRemoval {
public:
    using Choice = std::function<bool(size_t page, int tag)>; // selects the tags to be removed

    ExifRemoval(ByteStream& file, Choice choice)
        : file(file)
        , tiff(file)
        , choice(std::move(choice)) {}

    void run() {
        std::set<uint32_t> seen;
        // `seen` ends the loop if a damaged file links a page back to an earlier one.
        for (uint32_t at = tiff.firstOffset(); at != 0 && seen.insert(at).second; ++number) {
            const TiffFile::Directory page = tiff.directory(at);
            sortOut(page);
            shorten(page);
            at = page.next;
        }
        // Nothing is zeroed until all pages have been visited, because a later page may keep data
        // that an earlier one gives up.
        kept.settle();
        for (const Range& range : doomed)
            if (!kept.touch(range)) clear(range);
    }

private:
    bool goes(const TiffFile::Entry& entry) const { return isAboutPicture(entry.tag) && choice(number, entry.tag); }

    void sortOut(const TiffFile::Directory& page) {
        for (const TiffFile::Entry& entry : page.entries) {
            const Range data{tiff.start + entry.value, tiff.start + entry.value + entry.size()};
            if (goes(entry) && entry.isOutside()) doomed.push_back(data);
            if (!goes(entry) && entry.isOutside()) kept.add(data.begin, entry.size());
            // The data of these two entries are directories of their own. Their ranges must be
            // collected as well, or the contents would remain in the file, or be zeroed although
            // they are kept.
            const bool isDirectory = entry.tag == cameraTag || entry.tag == placeTag;
            if (isDirectory && goes(entry)) doom(tiff.directory(entry.value));
            if (isDirectory && !goes(entry)) keep(tiff.directory(entry.value));
        }
        // Pairs of positions and lengths: strips, tiles and an embedded JPEG stream. The entries
        // contain only the numbers, so the pixels themselves have to be protected separately.
        keepPixels(page, 273, 279);
        keepPixels(page, 324, 325);
        keepPixels(page, 513, 514);
        // Protects the old directory in its full length: 2 bytes for the count, 12 for each entry
        // and 4 for the link to the next page. Three entries take 42 bytes. shorten() zeros what
        // becomes free in it.
        if (!page.entries.empty()) kept.add(page.entries[0].place - 2, page.entries.size() * 12 + 6);
    }

    void doom(const TiffFile::Directory& directory) {
        if (directory.entries.empty()) return;
        doomed.push_back({directory.entries[0].place - 2, directory.nextPlace + 4});
        for (const TiffFile::Entry& entry : directory.entries) {
            if (entry.isOutside())
                doomed.push_back({tiff.start + entry.value, tiff.start + entry.value + entry.size()});
            // A damaged directory can refer to itself. The limit, which doom() and keep() share
            // for the whole file, ends the recursion.
            if (entry.tag == interoperabilityTag && directories++ < 100) doom(tiff.directory(entry.value));
        }
    }

    void keep(const TiffFile::Directory& directory) {
        if (directory.entries.empty()) return;
        kept.add(directory.entries[0].place - 2, directory.entries.size() * 12 + 6);
        for (const TiffFile::Entry& entry : directory.entries) {
            if (entry.isOutside()) kept.add(tiff.start + entry.value, entry.size());
            if (entry.tag == interoperabilityTag && directories++ < 100) keep(tiff.directory(entry.value));
        }
    }

    void keepPixels(const TiffFile::Directory& page, int offsetsTag, int sizesTag) {
        const TiffFile::Entry *offsets = page.find(offsetsTag), *sizes = page.find(sizesTag);
        if (!offsets || !sizes) return;
        const ExifTagEntry begins = tiff.load(*offsets), lengths = tiff.load(*sizes);
        // The numbers are offsets from the start of the TIFF data, whereas the ranges are
        // positions in the stream.
        for (size_t i = 0; i < begins.count(); ++i)
            kept.add(tiff.start + begins.word(i), lengths.word(i));
    }

    // Removes entries from the page's directory, which keeps its position.
    void shorten(const TiffFile::Directory& page) {
        if (std::ranges::none_of(page.entries, [&](const TiffFile::Entry& entry) { return goes(entry); })) return;
        std::vector<std::vector<uint8_t>> rest;
        // Reads all remaining entries before the first is written, since they move forward over
        // the old ones.
        for (const TiffFile::Entry& entry : page.entries) {
            file.seek(entry.place);
            if (!goes(entry)) rest.push_back(file.readBlock(12));
        }
        const uint64_t begin = page.entries[0].place;
        // Leaves the stream at `begin`, where the loop goes on writing.
        tiff.write16(begin - 2, uint16_t(rest.size()));
        for (const std::vector<uint8_t>& bytes : rest)
            file.write(bytes.data(), bytes.size());
        const uint64_t next = file.position();
        // Comes before the link is written, because the new link can lie in the cleared area. If 2
        // of 5 entries go, the link moves from byte 60 to byte 36 behind `begin`, and 28 bytes are
        // cleared.
        clear({next, page.nextPlace + 4});
        tiff.write32(next, page.next);
    }

    void clear(Range range) {
        const std::vector<uint8_t> zeros(4096);
        // A damaged entry may claim data beyond the end. The limit keeps the file from growing.
        const uint64_t end = std::min(range.end, file.size());
        for (file.seek(range.begin); file.position() < end;)
            file.write(zeros.data(), size_t(std::min<uint64_t>(zeros.size(), end - file.position())));
    }

    ByteStream& file;
    TiffFile tiff;
    const Choice choice;
    size_t number = 0; // index of the current page
    KeptRanges kept;
    std::vector<Range> doomed;
    int directories = 0;
};

// Adjusts the addresses in the maker's note, whose position has changed.
void settleMakerNote(ByteStream& stream, TiffFile& tiff, const dsDoubleList<ExifTagEntry>& pointers,
                     const ExifOrigin& origin) {
    const auto camera = std::ranges::find(pointers, cameraTag, &ExifTagEntry::tag);
    if (camera == pointers.end()) return;
    const TiffFile::Directory directory = tiff.directory(camera->word());
    const TiffFile::Entry* note = directory.find(makerNoteTag);
    // A note of up to 4 bytes lies in the entry itself, so there is no separate block to correct.
    if (!note || !note->isOutside()) return;
    stream.seek(tiff.start + note->value);
    std::vector<uint8_t> bytes = stream.readBlock(note->size());
    // The note is written back to the same place below, so its length must not change.
    moveMakerNote(bytes, origin.makerNoteAt, note->value);
    stream.seek(tiff.start + note->value);
    stream.write(bytes.data(), bytes.size());
}

// TiffFile takes the current position for the start of the file, so a used stream must go back
// before the next one is constructed.
ByteStream& rewound(ByteStream& stream) {
    stream.seek(0);
    return stream;
}
} // namespace

// Looks only for the pointers in the first page and doesn't check what they refer to.
bool tiffHasExif(ByteStream& tiff) {
    const TiffFile::Directory first = TiffFile(tiff).firstDirectory();
    return first.find(cameraTag) || first.find(placeTag);
}

void removeTiffExif(ByteStream& tiff) {
    tiff.settle(); // readTiffExif() would ignore that the disk has no room for buffered data
    const std::shared_ptr<CImageExifData> exif = readTiffExif(tiff);
    // Has to be fetched before the removal, which zeros the directory that contains it.
    const CImageExifData colors = exif ? exif->adobeColors() : CImageExifData();
    ExifRemoval(tiff, [](size_t, int) { return true; }).run();
    if (!colors.GetExifList().empty()) addExifToTiff(rewound(tiff), colors);
}

void removeTiffExif(const std::string& path) {
    rewriteFile(path, path, [](ByteStream& from, ByteStream& to) {
        copyRest(from, to, 0);
        to.seek(0);
        removeTiffExif(to);
    });
}

bool hasRemovableTiffData(ByteStream& stream) {
    uint64_t second = firstTiffPage;
    const std::shared_ptr<CImageExifData> exif = readTiffExif(stream, second, MakerNotes::all);
    const size_t kept = exif ? exif->adobeColors().GetExifList().size() : 0;
    // True if the camera directory of the first page consists only of the colour entries that
    // removeTiffExif() adds again. Then its pointer doesn't count as removable. One more entry in
    // it, or a camera directory in a later page, does count.
    const bool isBare = kept > 0 && kept == exif->GetExifList().size();
    TiffFile tiff(stream);
    std::set<uint32_t> seen;
    for (uint32_t at = tiff.firstOffset(); at != 0 && seen.insert(at).second;) {
        const TiffFile::Directory page = tiff.directory(at);
        const bool keepsCamera = isBare && at == tiff.firstOffset();
        for (const TiffFile::Entry& entry : page.entries)
            if (isAboutPicture(entry.tag) && !(keepsCamera && entry.tag == cameraTag)) return true;
        at = page.next;
    }
    return false;
}

std::vector<TiffPageData> readTiffData(ByteStream& tiff) {
    std::vector<TiffPageData> pages;
    // Limits the memory, since thousands of pages of a damaged file may refer to the same data.
    uint64_t room = tiff.size();
    // Charges the data of all pages to one budget, the size of the file. Example: if the file has
    // 1000 bytes and each page refers to the same 400, the third page throws, since only 200 are
    // left. Comparing first keeps the unsigned `room` from wrapping around.
    const auto count = [&](const dsDoubleList<ExifTagEntry>& entries) {
        for (const ExifTagEntry& entry : entries) {
            if (entry.data.size() > room) throw KxlError::damaged;
            room -= entry.data.size();
        }
    };
    std::set<uint64_t> seen;
    for (uint64_t page = firstTiffPage; page != 0 && seen.insert(page).second;) {
        // Must precede readTiffExif(), which moves `page` on to the next one.
        dsDoubleList<ExifTagEntry> texts = readTiffTexts(tiff, page);
        const std::shared_ptr<CImageExifData> exif = readTiffExif(tiff, page, MakerNotes::all);
        count(texts);
        if (exif)
            for (const auto* list :
                 {&exif->GetImageList(), &exif->GetExifList(), &exif->GetGpsList(), &exif->interoperabilityList()})
                count(*list);
        const bool saysSomething =
            exif && (!exif->GetExifList().empty() || !exif->GetGpsList().empty() ||
                     std::ranges::any_of(exif->GetImageList(), isAboutPicture, &ExifTagEntry::tag));
        // A page without data gets an element too, because replaceTiffData() assigns the elements
        // by index.
        pages.push_back({saysSomething ? exif : nullptr, std::move(texts)});
    }
    return pages;
}

void replaceTiffData(const std::string& path, const std::vector<TiffPageData>& pages) {
    rewriteFile(path, path, [&](ByteStream& from, ByteStream& to) {
        copyRest(from, to, 0);
        to.seek(0);
        // Removes only what can be replaced: a foreign text if the backup has one with the same
        // tag, other data if the backup has Exif data for the page. Pages beyond the backup stay
        // as they are.
        ExifRemoval(to, [&](size_t page, int tag) {
            if (page >= pages.size()) return false;
            const dsDoubleList<ExifTagEntry>& texts = pages[page].texts;
            return isForeign(tag) ? std::ranges::find(texts, tag, &ExifTagEntry::tag) != texts.end()
                                  : pages[page].exif != nullptr;
        }).run();
        uint64_t place = firstTiffPage;
        for (const TiffPageData& page : pages) {
            // The file has fewer pages than the backup.
            if (place == 0 || TiffFile(rewound(to)).read32(place) == 0) break;
            rewound(to);
            // Called even if the element is empty, since the result is the position of the link to
            // the next page.
            place = addExifToTiff(to, page.exif ? *page.exif : CImageExifData(), page.texts, place);
        }
    });
}

dsDoubleList<ExifTagEntry> readTiffTexts(ByteStream& stream, uint64_t page) {
    dsDoubleList<ExifTagEntry> texts;
    const uint64_t start = stream.position();
    // The result is ignored, so texts loaded before an error are still returned, and the position
    // is restored in either case.
    errorOf([&] {
        TiffFile tiff(stream);
        const TiffFile::Directory own = page ? tiff.directoryNamedAt(tiff.start + page) : TiffFile::Directory();
        for (const int tag : foreignTags)
            if (const TiffFile::Entry* entry = own.find(tag)) {
                ExifTagEntry text = tiff.load(*entry);
                // Some programs store the bytes of these texts as 32-bit numbers.
                if (tiff.isBigEndian()) swapValues(text.type, text.data);
                // Only now, since swapping needs the old type. As bytes, the text is no longer
                // swapped when it is written.
                text.type = ExifType::byte;
                texts.push_back(std::move(text));
            }
    });
    stream.seek(start);
    return texts;
}

// Returns where the link to the next page is stored, relative to the start, which serves as `page`
// for the next call. The old directory remains in the file, but the page no longer refers to it.
uint64_t addExifToTiff(ByteStream& stream, const CImageExifData& exif, const dsDoubleList<ExifTagEntry>& texts,
                       uint64_t page) {
    TiffFile tiff(stream);
    const TiffFile::Directory own = tiff.directoryNamedAt(tiff.start + page);
    if (own.entries.empty()) throw KxlError::damaged;
    // Rounds up to an even offset, as TIFF requires for directories: 1001 becomes 1002. It stays
    // even, because directoryBytes() returns even lengths.
    uint64_t end = (stream.size() - tiff.start + 1) & ~uint64_t(1);
    const auto append = [&](const std::vector<uint8_t>& bytes) {
        // TIFF offsets have 32 bits, so nothing may end beyond that.
        if (end + bytes.size() > 0xFFFFFFFF) throw KxlError::write;
        stream.seek(tiff.start + end);
        stream.write(bytes.data(), bytes.size());
        return uint32_t(std::exchange(end, end + bytes.size()));
    };

    dsDoubleList<ExifTagEntry> added;
    for (const auto* list : {&exif.GetImageList(), &texts})
        for (const ExifTagEntry& entry : *list) // keeps existing tags of the file
            if (!own.find(entry.tag) && (list == &texts || describesPicture(entry.tag))) added.push_back(entry);
    const auto addDirectory = [&](dsDoubleList<ExifTagEntry>& to, int pointer, dsDoubleList<ExifTagEntry> entries) {
        if (entries.empty() || own.find(pointer)) return;
        // The directory contains absolute offsets to its own data, so it must be built for exactly
        // the place where append() stores it.
        const uint32_t at = append(directoryBytes(std::move(entries), uint32_t(end), 0, tiff.isBigEndian()));
        to.push_back(ExifTagEntry::number(pointer, ExifType::longNumber, at));
    };
    dsDoubleList<ExifTagEntry> camera = exif.GetExifList();
    // The innermost directory comes first, because its pointer has to be among the camera entries
    // when these are written.
    addDirectory(camera, interoperabilityTag, exif.interoperabilityList());
    addDirectory(added, cameraTag, std::move(camera));
    addDirectory(added, placeTag, exif.GetGpsList());
    if (added.empty()) return own.nextPlace - tiff.start;
    // Possible only after the camera directory has been appended, which determines the new address
    // of the note.
    if (exif.cameFrom()) settleMakerNote(stream, tiff, added, *exif.cameFrom());

    // Writes the new entries with their data first. Then writes a directory that contains these and the unmodified old
    // entries.
    const uint32_t addedAt = append(directoryBytes(added, uint32_t(end), 0, tiff.isBigEndian()));
    std::vector<TiffFile::Entry> all = own.entries;
    std::ranges::copy(tiff.directory(addedAt).entries, std::back_inserter(all));
    std::ranges::stable_sort(all, {}, &TiffFile::Entry::tag);
    std::vector<uint8_t> directory(2 + all.size() * 12 + 4);
    // Copies the raw 12 bytes of each entry from its old or new directory. Offsets and byte order
    // remain valid, since the data don't move.
    for (size_t i = 0; i < all.size(); ++i) {
        stream.seek(all[i].place);
        stream.readExactly(directory.data() + 2 + i * 12, 12);
    }
    const uint32_t at = append(directory);
    tiff.write16(tiff.start + at, uint16_t(all.size()));
    tiff.write32(tiff.start + at + 2 + all.size() * 12, own.next);
    // The last step. If an earlier one fails, the page still refers to its old directory.
    tiff.write32(tiff.start + page, at);
    return at + 2 + all.size() * 12;
}
