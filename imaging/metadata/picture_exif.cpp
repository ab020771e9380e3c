/*
 * Reads, edits and writes the Exif data of a picture, which are in a JPEG segment, in the TIFF
 * file itself or, for other formats, in a file beside the picture. Open() fills `data`; the
 * setters change `data` for readers and note the same edit in `changes`. Write() reads the file
 * again and applies `changes` to what it finds there, so an edit that isn't remembered doesn't
 * reach the file. Inside, failures are thrown as KxlError, and outcome() turns them into a result
 * with a reason.
 */
#include "imaging/metadata/picture_exif.h"

#include <algorithm>

#include "KXL5Res_properties_ids.h"
#include "imaging/core/codec.h"
#include "imaging/core/formats.h"
#include "imaging/core/loading.h"
#include "imaging/core/refusals.h"
#include "imaging/core/texts.h"
#include "imaging/metadata/exif_tags.h"
#include "imaging/metadata/file_rewrite.h"
#include "imaging/metadata/jpeg_exif.h"
#include "imaging/metadata/tag_changes.h"
#include "platform/base/bytes.h"
#include "platform/base/other_writers.h"
#include "platform/base/replace_file.h"

namespace {
// Compares the place as well as the number, and ignores the value.
bool hasTag(const std::vector<TagChange>& changes, const TagChange& tag) {
    return std::ranges::any_of(
        changes, [&](const TagChange& one) { return one.place == tag.place && one.entry.tag == tag.entry.tag; });
}

// The extension is kept, so a.png and a.gif have different files: a.png.exif and a.gif.exif.
std::string sideFileOf(const std::string& path) { return path + ".exif"; }

// Reads the data from the file beside the picture; empty if there is none.
std::vector<uint8_t> sideBlock(const std::string& path) {
    if (!fileExists(sideFileOf(path))) return {};
    FileStream file(sideFileOf(path));
    std::vector<uint8_t> block = file.readBlock(1 << 24);
    // The length of 5 is given because the text contains a null character, at which it would end
    // otherwise. An empty file is refused here too.
    if (!asText(block).starts_with(std::string_view("Exif\0", 5))) throw KxlError::damaged;
    return block;
}

// Returns 0 if the Exif data are in a file beside the picture.
int containerOf(const std::string& path) {
    FileStream file(path);
    // The name serves only to recognise broken files. A PNG file gives 0 and gets a file beside
    // it, but a file named a.jpg with unknown content is refused, instead of getting Exif data
    // that belong inside it.
    const int format = detectExifContainer(file), named = format ? format : KblGetFileFormat(path.c_str(), 0);
    // The extension says JPEG or TIFF, but the content has no known format.
    const bool isBroken = !format && (named == jpegFormat || named == tiffFormat);
    if (isBroken || file.size() == 0) throw KxlError::damaged;
    return format;
}

std::vector<uint8_t> blockOfJpeg(const std::string& path) {
    FileStream file(path);
    return exifBlock(file);
}

// The tags that readers expect in a photograph. The resolution must be the same as in the JFIF header.
std::vector<TagChange> photographTags(const std::string& path) {
    FileStream file(path);
    KblLoadRequest facts;
    facts.request = requestInfo;
    findCodec(jpegFormat)->reader->read(file, facts, Transfer(Transfer::load));
    const Resolution& own = facts.resolution;
    // Without a usable resolution, the tags say 72 dots per inch. Values below 1 count as unknown,
    // since they would be cut to 0.
    const bool isKnown =
        own.x >= 1 && own.y >= 1 && (own.unit == Resolution::inch || own.unit == Resolution::centimetre);
    const auto dots = [&](double value) { return isKnown ? uint32_t(value) : 72; };
    constexpr ExifType shortNumber = ExifType::shortNumber, longNumber = ExifType::longNumber;
    // Exif numbers the units one higher than JFIF: 2 is inch and 3 is centimetre, hence the added
    // 1.
    return {{TagChange::Image, ExifTagEntry::fraction(282, dots(own.x), 1)},
            {TagChange::Image, ExifTagEntry::fraction(283, dots(own.y), 1)},
            {TagChange::Image, ExifTagEntry::number(296, shortNumber, isKnown ? uint32_t(own.unit) + 1 : 2)},
            {TagChange::Image, ExifTagEntry::number(531, shortNumber, 1)},
            {TagChange::Camera, ExifTagEntry::bytes(36864, "0220")},
            {TagChange::Camera, ExifTagEntry::bytes(37121, std::string_view("\1\2\3\0", 4))},
            {TagChange::Camera, ExifTagEntry::bytes(40960, "0100")},
            {TagChange::Camera, ExifTagEntry::number(40961, shortNumber, 0xFFFF)},
            {TagChange::Camera, ExifTagEntry::number(widthTag, longNumber, uint32_t(facts.width))},
            {TagChange::Camera, ExifTagEntry::number(heightTag, longNumber, uint32_t(facts.height))}};
}

// Builds the first Exif block of a JPEG file. The caller's changes take precedence over the usual
// tags. This includes removals, which are entries without data: hasTag() finds them, so a removed
// tag isn't added again.
std::vector<uint8_t> newJpegBlock(const std::string& path, const std::vector<TagChange>& changes, HIMAGE picture) {
    std::vector<TagChange> all = changes;
    for (TagChange& tag : photographTags(path))
        if (!hasTag(changes, tag)) all.push_back(std::move(tag));
    std::vector<uint8_t> block = changedBlock({}, all);
    // The thumbnail can only be added to parsed data, so the new block is read back first. If that
    // fails, the block is used without a thumbnail.
    const auto exif = picture ? parseExifBlock(block) : nullptr;
    return exif ? buildExifBlock(*exif, 0, 0, picture) : block;
}

// Removes gaps if the block is too long for a segment. Throws if data would be lost.
std::vector<uint8_t> packed(std::vector<uint8_t> block) {
    // The length of a JPEG segment is a 16-bit number that includes its own two bytes: 65535 - 2 =
    // 65533.
    constexpr size_t longest = 65533;
    if (block.size() <= longest) return block;
    const ExifPreview preview = previewOf(block);
    const auto exif = parseExifBlock(block);
    if (exif) block = buildExifBlock(*exif, 0, 0, preview);
    // The thumbnail must have survived byte for byte. outcome() reports this error as a lack of
    // room.
    if (!exif || block.empty() || previewOf(block).picture != preview.picture) throw KxlError::unsupported;
    return block;
}

// Write() uses this value to notice that the file now holds another picture. Pictures without the
// tag give an empty value and are equal in this respect.
std::vector<uint8_t> dateTaken(const CImageExifData* exif) {
    const ExifTagEntry* const date = exif ? exif->FindExifTag(36867) : nullptr;
    return date ? date->data : std::vector<uint8_t>();
}

// Returns the system's reason for a failure, or a text for users; the text is empty if the reason is unknown.
Result<void> outcome(KxlError error, const std::string& path) {
    if (error == KxlError::none) return {};
    // The order matters: a refusal recorded during the work is more exact than the error of a new
    // attempt to open the file, and the general texts come last. Callers discard old refusals
    // before they start, or one of those would be reported here.
    if (const std::optional<Error> refusal = KxlTakeRefusal()) return *refusal;
    if (const Result<File> file = File::open(path); !file) return file.error();
    const bool isFull = error == KxlError::unsupported,
               isDamaged = error == KxlError::damaged || error == KxlError::wrongFormat;
    const int reason = isFull ? KXL5Res_ids::NoRoomReason : isDamaged ? KXL5Res_ids::DamagedReason : 0;
    return Error{int(error), std::string(resourceText(reason))};
}
} // namespace

KblPictureExif::KblPictureExif() = default;
KblPictureExif::KblPictureExif(KblPictureExif&&) noexcept = default;
KblPictureExif& KblPictureExif::operator=(KblPictureExif&&) noexcept = default;
KblPictureExif::~KblPictureExif() = default;

Result<KblPictureExif> KblPictureExif::Open(const std::string& path) {
    KxlTakeRefusal(); // discards the reason of an earlier failure
    KblPictureExif opened;
    opened.path = path;
    const KxlError error = errorOf([&] {
        std::shared_ptr<CImageExifData> exif;
        const int format = containerOf(path);
        if (format == tiffFormat) {
            FileStream file(path);
            // An empty list changes nothing, but runs the same code as Write(). A file that it
            // can't handle thus fails on opening and not after the user has made edits.
            changeTags(file, {});
            file.seek(0);
            exif = readTiffExif(file);
        } else if (const std::vector<uint8_t> block = format == jpegFormat ? blockOfJpeg(path) : sideBlock(path);
                   !block.empty()) {
            changedBlock(block, {});
            exif = parseExifBlock(block);
            opened.thumbnail = !previewOf(block).picture.empty();
        }
        // Must come before the next line, which moves the data out of `exif`.
        opened.taken = dateTaken(exif.get());
        if (exif) opened.data = std::move(*exif);
    });
    if (error != KxlError::none) return outcome(error, path).error();
    return opened;
}

void KblPictureExif::SetImageTag(ExifTagEntry entry) {
    if (!data) data.emplace();
    // An entry without data removes the tag. `data` gets its copy first, because remember() takes
    // over the entry.
    if (entry.data.empty())
        data->RemoveImageTag(entry.tag);
    else
        data->SetImageTag(entry);
    remember(TagChange::Image, std::move(entry));
}

void KblPictureExif::SetExifTag(ExifTagEntry entry) {
    if (!data) data.emplace();
    // Has to be found out before the change. The first tag brings along others, which must be
    // remembered too, or Write() would leave them out of the file.
    const bool isFirst = data->GetExifList().empty();
    if (entry.data.empty())
        data->RemoveExifTag(entry.tag);
    else
        data->SetExifTag(entry);
    remember(TagChange::Camera, std::move(entry));
    if (!isFirst || data->GetExifList().empty()) return;
    data->SetExifTag(ExifTagEntry::number(40961, ExifType::shortNumber, 0xFFFF)); // unknown colour space
    // This also passes the entry from above once more, which does no harm as remember() replaces
    // the earlier one.
    for (const ExifTagEntry& version : data->GetExifList()) // SetExifTag() has added the tags of the versions
        remember(TagChange::Camera, version);
}

void KblPictureExif::remember(int place, ExifTagEntry entry) {
    // Keeps one change per tag, the latest. If a tag is set and then removed, only the removal
    // remains.
    std::erase_if(changes, [&](const TagChange& old) { return old.place == place && old.entry.tag == entry.tag; });
    changes.push_back({TagChange::Place(place), std::move(entry)});
}

Result<void> KblPictureExif::Write(HIMAGE picture) {
    if (changes.empty()) return {};
    // If the file can't be opened now, the work below goes on and reports its own error.
    if (const Result<KblPictureExif> now = Open(path); now && now->taken != taken) return changedMeanwhile(path);
    KxlTakeRefusal(); // discards the reason of an earlier failure
    const KxlError error = errorOf([&] {
        const int format = containerOf(path);
        if (format == tiffFormat) {
            rewriteFile(path, path, [&](ByteStream& from, ByteStream& to) {
                copyRest(from, to, 0);
                // Copying has left the stream at its end, and the tags are changed in the copy
                // from its start.
                to.seek(0);
                changeTags(to, changes);
            });
        } else if (format == jpegFormat) {
            // Taken before the block is read. A later stamp would hide a change that another
            // program made in between.
            const auto whenRead = FileStamp::of(path);
            const std::vector<uint8_t> old = blockOfJpeg(path);
            // `picture` is used only if the file had no Exif data; an existing block keeps the
            // thumbnail it has or lacks.
            const std::vector<uint8_t> block =
                packed(old.empty() ? newJpegBlock(path, changes, picture) : changedBlock(old, changes));
            updateJpegExif(path, whenRead, block, ExifPlace::behindHeader);
            thumbnail = thumbnail || (old.empty() && picture);
        } else {
            // Throws if the file beside the picture has other content, so that such a file isn't
            // overwritten.
            const std::vector<uint8_t> block = changedBlock(sideBlock(path), changes);
            const FileAccess access(FileAccess::write);
            if (!isDone(replaceFile(sideFileOf(path), asText(block)))) throw KxlError::write;
        }
    });
    if (error == KxlError::none) {
        // After a failure the changes are kept, so Write() can be called again.
        changes.clear();
        // The date may be among the changes. With the old value, the next Write() would mistake
        // this one for a change by somebody else.
        taken = dateTaken(Get());
    }
    return outcome(error, path);
}
