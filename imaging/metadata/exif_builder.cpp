/*
 * Turns the lists of CImageExifData into the binary Exif block of a file. buildExifBlock() adapts
 * the tags to the picture with withSize(), then blockOf() places the directories, fills in the
 * addresses that link them, and writes them with the thumbnail. Data that came from a file are
 * changed as little as possible, while new data also get the tags that readers expect. A block
 * above longestExifBlock is tried again without its thumbnail; if it is still too long, the result
 * is empty, which callers must take as failure.
 */
#include <algorithm>

#include <fmt/format.h>

#include "imaging/codecs/exif_thumbnail.h"
#include "imaging/metadata/exif_room.h"
#include "imaging/metadata/exif_tags.h"
#include "imaging/metadata/exif_values.h"
#include "platform/base/time.h"

namespace {
constexpr ExifType shortNumber = ExifType::shortNumber, longNumber = ExifType::longNumber;

std::string now() {
    const SYSTEMTIME time = GetLocalTime();
    return fmt::format("{:4}:{:02}:{:02} {:02}:{:02}:{:02}", time.wYear, time.wMonth, time.wDay, time.wHour,
                       time.wMinute, time.wSecond);
}

// Sets the size, and for data that weren't read from a file also the tags that readers expect.
CImageExifData withSize(CImageExifData exif, int width, int height) {
    const bool isNew = !exif.cameFrom();
    const auto set = [&](ExifTagEntry entry) {
        if (isNew || exif.FindImageTag(entry.tag)) exif.SetImageTag(std::move(entry));
    };
    // Callers that don't know the size pass 0, and the size tags stay as they are.
    if (width > 0 && height > 0) {
        set(ExifTagEntry::number(256, longNumber, uint32_t(width)));
        set(ExifTagEntry::number(257, longNumber, uint32_t(height)));
    }
    if (!isNew) return exif;
    set(ExifTagEntry::number(262, shortNumber, 6));
    set(ExifTagEntry::number(284, shortNumber, 1));
    set(ExifTagEntry::number(531, shortNumber, 1));
    setDateOfChange(exif);
    return exif;
}

// Removes tags that some readers can't handle. Not used for data that were read from a file.
void dropUselessTags(dsDoubleList<ExifTagEntry>& tags) {
    std::erase_if(tags, [](const ExifTagEntry& entry) {
        // word(1) is the denominator of the first fraction.
        return entry.data.empty() || (entry.type == ExifType::rational && entry.word(1) == 0);
    });
}

// Keeps the tags of the old thumbnail, except for those that describe its size and format.
ExifPreview newPreview(const CImageExifData& exif, HIMAGE image) {
    ExifPreview preview{.tags = exif.previewList(), .picture = makeExifThumbnail(image)};
    // Without a picture the old tags go too, since they would describe a thumbnail that isn't
    // there.
    if (preview.picture.empty()) return {};
    if (preview.tags.empty())
        preview.tags = {ExifTagEntry::number(274, shortNumber, 1), ExifTagEntry::fraction(282, 72, 1),
                        ExifTagEntry::fraction(283, 72, 1), ExifTagEntry::number(296, shortNumber, 2)};
    // These tags describe uncompressed pixels.
    std::erase_if(preview.tags, [](const ExifTagEntry& entry) {
        // Tag 259 goes as well and is added again below, so it can't occur twice.
        return (entry.tag >= 254 && entry.tag <= 262) || (entry.tag >= 277 && entry.tag <= 279) || entry.tag == 284;
    });
    preview.tags.push_back(ExifTagEntry::number(259, shortNumber, 6)); // JPEG
    // Only reserves the entry; setPartOffsets() fills in the address once the picture has its
    // place.
    preview.tags.push_back(ExifTagEntry::number(thumbnailOffsetTag, longNumber, 0));
    preview.tags.push_back(ExifTagEntry::number(thumbnailSizeTag, longNumber, uint32_t(preview.picture.size())));
    return preview;
}

// Sets the offsets of the thumbnail's parts. The tags only contain their lengths so far.
void setPartOffsets(dsDoubleList<ExifTagEntry>& tags, uint32_t at) {
    constexpr struct {
        int offsets, sizes;
    } pairs[] = {{thumbnailOffsetTag, thumbnailSizeTag}, {stripOffsetsTag, stripSizesTag}};
    for (const auto& pair : pairs) {
        const auto sizes = std::ranges::find(tags, pair.sizes, &ExifTagEntry::tag);
        const auto offsets = std::ranges::find(tags, pair.offsets, &ExifTagEntry::tag);
        if (sizes == tags.end() || offsets == tags.end()) continue;
        MemoryStream numbers;
        // Parts follow each other without gaps: sizes of 100 and 50 from address 1000 give the
        // offsets 1000 and 1100. `at` runs on into the second pair.
        for (size_t i = 0; i < sizes->count(); at += sizes->word(i++))
            numbers.write(&at, sizeof at);
        *offsets = {offsets->tag, longNumber, numbers.take()};
    }
}

// Allocates the directories first, so that their values can fill the gaps between them.
std::vector<uint8_t> blockOf(const CImageExifData& exif, const ExifPreview& preview) {
    const ExifOrigin origin = exif.cameFrom().value_or(ExifOrigin());
    ExifRoom room(origin.bigEndian);
    dsDoubleList<ExifTagEntry> first = exif.GetImageList(), camera = exif.GetExifList();
    if (!exif.cameFrom()) dropUselessTags(first);
    const ExifTagEntry* note = exif.FindExifTag(makerNoteTag);
    // Maker notes often contain addresses counted from the start of the block, which become wrong
    // if the note moves. Its old place is therefore claimed before any directory gets one.
    if (note) room.keepPlace(*note, origin.makerNoteAt);

    const auto pointTo = [&](dsDoubleList<ExifTagEntry>& from, int tag, const dsDoubleList<ExifTagEntry>& to) {
        if (!to.empty()) from.push_back(ExifTagEntry::number(tag, longNumber, 0));
    };
    // The order matters: the interoperability pointer can be the first entry of the camera list,
    // which then needs a pointer of its own.
    pointTo(camera, interoperabilityTag, exif.interoperabilityList());
    pointTo(first, cameraTag, camera);
    pointTo(first, placeTag, exif.GetGpsList());
    // A block without any tag is invalid.
    if (first.empty()) first.push_back(ExifTagEntry::number(531, shortNumber, 1));
    // The pointers were added as zeros beforehand, so the lists already have their final length
    // when room is allocated. Only now are the addresses known that replace the zeros.
    const uint32_t firstAt = room.place(first), cameraAt = room.place(camera), placeAt = room.place(exif.GetGpsList()),
                   interoperabilityAt = room.place(exif.interoperabilityList()), previewAt = room.place(preview.tags);
    const auto setPointer = [](dsDoubleList<ExifTagEntry>& list, int tag, uint32_t at) {
        const auto entry = std::ranges::find(list, tag, &ExifTagEntry::tag);
        if (entry != list.end()) *entry = ExifTagEntry::number(tag, longNumber, at);
    };
    setPointer(first, cameraTag, cameraAt);
    setPointer(first, placeTag, placeAt);
    setPointer(camera, interoperabilityTag, interoperabilityAt);

    room.write(first, firstAt, previewAt);
    room.write(camera, cameraAt);
    room.write(exif.GetGpsList(), placeAt);
    room.write(exif.interoperabilityList(), interoperabilityAt);
    if (previewAt) {
        dsDoubleList<ExifTagEntry> tags = preview.tags;
        // The picture must be in the block before its tags are written, because they contain its
        // address.
        setPartOffsets(tags, room.add(preview.picture));
        room.write(tags, previewAt);
    }
    return firstAt ? room.block(firstAt) : std::vector<uint8_t>(); // there was no valid tag
}
} // namespace

std::shared_ptr<CImageExifData> exifOfPicture(const CImageExifData& exif, int width, int height) {
    auto own = std::make_shared<CImageExifData>(exif);
    for (const auto& [tag, size] : {std::pair{widthTag, width}, std::pair{heightTag, height}}) {
        const ExifTagEntry* old = own->FindExifTag(tag);
        // An entry with the right value is left alone, and so keeps its type.
        if (!old || old->word() != uint32_t(size))
            own->SetExifTag(ExifTagEntry::number(tag, longNumber, uint32_t(size)));
    }
    if (!own->FindExifTag(40961)) own->SetExifTag(ExifTagEntry::number(40961, shortNumber, 0xFFFF));
    own->SetExifTag(ExifTagEntry::bytes(37121, std::string_view("\1\2\3\0", 4)));
    return own;
}

bool knowsDateTaken(const CImageExifData& exif) {
    const ExifTagEntry* const date = exif.FindExifTag(36867);
    SYSTEMTIME time;
    // A date that is present but can't be parsed counts as unknown, and then setDateOfChange()
    // adds no date either.
    return date && readExifDate(exifText(*date), time);
}

void setDateOfChange(CImageExifData& exif) {
    if (knowsDateTaken(exif)) exif.SetImageTag(ExifTagEntry::text(dateOfChangeTag, now()));
}

std::vector<uint8_t> buildExifBlock(const CImageExifData& exif, int width, int height, const ExifPreview& preview) {
    const CImageExifData whole = withSize(exif, width, height);
    std::vector<uint8_t> block = blockOf(whole, preview);
    if (block.size() > longestExifBlock) block = blockOf(whole, {});
    if (block.size() > longestExifBlock) block.clear();
    return block;
}

std::vector<uint8_t> buildExifBlock(const CImageExifData& exif, int width, int height, HIMAGE thumbnail) {
    return buildExifBlock(exif, width, height, thumbnail ? newPreview(exif, thumbnail) : ExifPreview());
}

std::vector<uint8_t> buildExifOfNewFile(CImageExifData exif, int width, int height, HIMAGE thumbnail) {
    std::vector<uint8_t> block = buildExifBlock(exif, width, height, thumbnail);
    // The maker note is given up only if the block came out empty. If there is no note, a second
    // attempt would use the same data, so it is left out.
    if (block.empty() && exif.RemoveExifTag(makerNoteTag)) block = buildExifBlock(exif, width, height, thumbnail);
    return block;
}
