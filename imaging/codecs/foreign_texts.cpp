/*
 * Collects XMP packets, IPTC records and camera data from the raw blocks of a loaded file, and
 * prepares them for files of other formats. textsFromOtherFormat picks the search that suits the
 * source format, then removes what no longer fits the picture. PNG text chunks need the most work:
 * rawProfile decodes their hexadecimal form, and rawProfileText writes it again. The functions for
 * renewing change blocks in place and are meant for pictures whose pixels have changed.
 */
#include "imaging/codecs/foreign_texts.h"

#include <algorithm>

#include <fmt/format.h>
#include <zlib.h>

#include "imaging/codecs/photoshop_resources.h"
#include "imaging/core/formats.h"
#include "imaging/core/special_data.h"
#include "platform/base/bytes.h"
#include "platform/base/reader.h"

namespace {
constexpr std::string_view rawProfileKeyword = "Raw profile type ";

std::string_view textOf(const tagSpecialDataBlock& block) {
    return {static_cast<const char*>(block.data), block.data ? block.size : 0};
}

std::vector<uint8_t> bytesOf(std::string_view text) { return {text.begin(), text.end()}; }

// Returns a view into the given resources, so these must outlive the result. If several resources
// have the id, the first one counts.
std::string_view recordsIn(std::string_view resources) {
    for (const PhotoshopResource& resource : resourcesIn(resources))
        if (resource.id == recordsId) return resource.data;
    return {};
}

ForeignTexts textsOfJpeg(const SpecialDataSection& section) {
    ForeignTexts texts;
    std::string resources; // the resources can be spread over several blocks
    for (const tagSpecialDataBlock& block : section.all()) {
        const std::string_view text = textOf(block);
        if (block.tag == packetMarker && text.starts_with(packetMark))
            texts.packet = bytesOf(text.substr(packetMark.size()));
        if (block.tag == recordsMarker && text.starts_with(recordsMark)) resources += text.substr(recordsMark.size());
    }
    // Parsed only after the loop, since a resource can begin in one block and end in the next.
    texts.records = bytesOf(recordsIn(resources));
    return texts;
}

ForeignTexts textsOfTiff(const SpecialDataSection& section) {
    ForeignTexts texts;
    for (const tagSpecialDataBlock& block : section.all()) {
        if (block.tag == packetTag) texts.packet = bytesOf(textOf(block));
        if (block.tag == recordsTag) texts.records = bytesOf(textOf(block));
        // Records with a tag of their own win over those inside the resources, whichever comes
        // first in the file.
        if (block.tag == resourcesTag && texts.records.empty()) texts.records = bytesOf(recordsIn(textOf(block)));
    }
    return texts;
}

// The keyword is followed by two bytes about compression, which XMP packets must not use, then a language and the
// translated keyword.
std::vector<uint8_t> packetOfPng(std::string_view text) {
    // packetKeyword includes its closing 0, so the compression flag is at index 18 and the
    // language begins at 20.
    constexpr size_t head = packetKeyword.size() + 2;
    if (!text.starts_with(packetKeyword) || text.size() < head || text[packetKeyword.size()] != 0) return {};
    // With an empty language and an empty translated keyword, the zeros are at 20 and 21, and the
    // packet begins at 22. If the first search fails, std::min keeps npos + 1 from wrapping to 0;
    // the second search then starts behind the text and fails, too.
    const size_t language = text.find('\0', head), keyword = text.find('\0', std::min(language, text.size()) + 1);
    return keyword == text.npos ? std::vector<uint8_t>() : bytesOf(text.substr(keyword + 1));
}

std::string unpacked(std::string_view packed) {
    constexpr size_t most = 16 << 20; // usual texts have a few lines
    // The chunk doesn't tell the unpacked size, so the buffer grows from 4 KB by a factor of 8
    // until the text fits, at most to 16 MB. Only Z_BUF_ERROR is worth another attempt; other
    // errors mean damaged data or a lack of memory.
    for (size_t room = 4096; room <= most; room *= 8) {
        std::string text(room, '\0');
        uLongf size = uLongf(room);
        const int result = uncompress(reinterpret_cast<Bytef*>(text.data()), &size,
                                      reinterpret_cast<const Bytef*>(packed.data()), uLong(packed.size()));
        if (result == Z_OK) return text.substr(0, size);
        if (result != Z_BUF_ERROR) break;
    }
    return {};
}

// Decodes the text of a "Raw profile type ..." chunk: a line with a name, a line with the length, then hexadecimal
// bytes.
std::string rawProfile(std::string_view text) {
    if (!text.starts_with(rawProfileKeyword)) return {};
    // Skips the keyword and its closing 0. Without a 0, the whole text is removed and the search
    // for lines below fails.
    text.remove_prefix(std::min(text.find('\0'), text.size() - 1) + 1);
    std::string own;
    // An uncompressed text begins with a line break here, a compressed one with the method byte 0.
    // The unpacked text is stored in `own` because `text` is only a view.
    if (text.starts_with('\0')) text = own = unpacked(text.substr(1)); // in a compressed text chunk
    size_t at = 0;
    // Skips three line breaks: the one before the name, the one after it and the one after the
    // length. The length itself isn't used, since the digits run to the end of the text.
    for (int line = 0; line < 3; ++line) {
        at = text.find('\n', at);
        if (at++ == text.npos) return {};
    }
    std::string bytes;
    // The first digit of a byte waits here, and -1 means that none is waiting: "3" then "8" give
    // 0x38. Line breaks are skipped even between the two digits, and a single digit left at the
    // end is dropped.
    int high = -1;
    for (const char letter : text.substr(at)) {
        const int digit = letter >= '0' && letter <= '9'   ? letter - '0'
                          : letter >= 'a' && letter <= 'f' ? letter - 'a' + 10
                                                           : -1;
        if (digit < 0) continue;
        if (high >= 0) bytes += char(high << 4 | digit);
        high = high < 0 ? digit : -1;
    }
    return bytes;
}

std::string rawProfileText(std::string_view name, std::span<const uint8_t> bytes) {
    // The first byte adds the line break that ends the length. Without bytes, the one at the end
    // of the function does so, and rawProfile still finds its three line breaks.
    std::string text = fmt::format("{}{}{}\n{}\n{:8}", rawProfileKeyword, name, '\0', name, bytes.size());
    constexpr size_t inLine = 36;
    for (size_t i = 0; i < bytes.size(); ++i)
        text += fmt::format("{}{:02x}", i % inLine ? "" : "\n", bytes[i]);
    return text + "\n";
}

std::vector<uint8_t> recordsOfPng(std::string_view text) {
    if (!text.starts_with(recordsKeyword)) return {};
    const std::string bytes = rawProfile(text);
    // The chunk holds either Photoshop resources, from which the records must be taken, or the
    // bare records.
    return bytesOf(bytes.starts_with("8BIM") ? recordsIn(bytes) : bytes);
}

ForeignTexts textsOfPng(const SpecialDataSection& section) {
    ForeignTexts texts;
    for (const tagSpecialDataBlock& block : section.all()) {
        // The first chunk with a usable packet or usable records wins, unlike in JPEG and TIFF
        // files, where a later packet replaces an earlier one.
        if (texts.packet.empty()) texts.packet = packetOfPng(textOf(block));
        if (texts.records.empty()) texts.records = recordsOfPng(textOf(block));
    }
    return texts;
}
} // namespace

ForeignTexts textsFromOtherFormat(const KblImageRecord& image, int format) {
    if (!image.specialData || image.specialData->format == uint32_t(format)) return {};
    ForeignTexts texts;
    switch (image.specialData->format) {
    case jpegFormat: texts = textsOfJpeg(*image.specialData); break;
    case psdFormat: // its reader uses the same tags
    case tiffFormat: texts = textsOfTiff(*image.specialData); break;
    case pngFormat: texts = textsOfPng(*image.specialData); break;
    default: break;
    }
    renewPacket(texts.packet, {image.pixels->width, image.pixels->height});
    dropThumbnails(texts.records);
    return texts;
}

std::shared_ptr<const CImageExifData> cameraDataOf(const KblImageRecord& image) {
    if (!image.specialData) return image.exif;
    for (const tagSpecialDataBlock& block : image.specialData->all()) {
        if (block.tag != cameraChunk) continue;
        // The PNG chunk holds the camera data without the mark that parseExifBlock gets in front
        // of them, so it is added first.
        std::vector<uint8_t> data = bytesOf(exifMark);
        const std::string_view tags = textOf(block);
        data.insert(data.end(), tags.begin(), tags.end());
        const std::shared_ptr<CImageExifData> exif = parseExifBlock(data);
        constexpr int resolutionTags[] = {282, 283, 296};
        // These files store the resolution elsewhere, and that value takes precedence.
        for (const int tag : resolutionTags)
            if (exif && image.resolution.x > 0) exif->RemoveImageTag(tag);
        if (exif && image.exif) exif->takeAll(*image.exif);
        // If the block can't be parsed, the data that the image already has are returned. Further
        // chunks aren't tried.
        return exif ? exif : image.exif;
    }
    return image.exif;
}

std::vector<uint8_t> resourceOf(std::span<const uint8_t> records) {
    std::vector<uint8_t> resource = bytesOf("8BIM");
    const auto size = uint32_t(records.size());
    resource.insert(resource.end(), {recordsId >> 8, recordsId & 0xFF, 0, 0}); // an empty name
    // The size is stored with the highest byte first and doesn't count the padding byte below: 5
    // bytes of records are stored as size 5 but take up 6.
    resource.insert(resource.end(), {uint8_t(size >> 24), uint8_t(size >> 16), uint8_t(size >> 8), uint8_t(size)});
    resource.insert(resource.end(), records.begin(), records.end());
    if (size % 2) resource.push_back(0);
    return resource;
}

std::string recordsForPng(std::span<const uint8_t> records) { return rawProfileText("iptc", resourceOf(records)); }

bool renewRawProfile(std::vector<uint8_t>& block, SIZE size) {
    std::vector<uint8_t> bytes = bytesOf(rawProfile(asText(block)));
    if (asText(bytes).starts_with(exifMark)) {
        // dropPreview gets the camera data without the mark. The mark stays in `bytes` and the
        // changed data are appended to it again.
        std::vector<uint8_t> tags(bytes.begin() + ptrdiff_t(exifMark.size()), bytes.end());
        if (!dropPreview(tags)) return false;
        bytes.resize(exifMark.size());
        bytes.insert(bytes.end(), tags.begin(), tags.end());
    } else if (!dropThumbnails(bytes)) {
        // renewPacket doesn't tell whether it changed anything, so a copy is compared. An
        // unchanged chunk is left as it was, even if it is compressed.
        const std::vector<uint8_t> before = bytes;
        renewPacket(bytes, size);
        if (bytes == before) return false;
    }
    // Keeps the kind of the chunk: from "Raw profile type xmp" only "xmp" is passed on, since
    // rawProfileText writes the beginning itself.
    const std::string_view keyword = asText(block).substr(0, asText(block).find('\0'));
    block = bytesOf(rawProfileText(keyword.substr(rawProfileKeyword.size()), bytes));
    return true;
}

static bool isRestOfPacket(std::string_view block) { return block.starts_with(restOfPacketMark); }

void orientPacket(std::span<uint8_t> block, int orientation) {
    constexpr std::string_view name = "tiff:Orientation";
    const std::string_view text = asText(block);
    if (orientation < 1 || orientation > 8) return;
    if (isRestOfPacket(text)) return; // part of a long packet, which has a checksum
    // Finds both ways to write the property, tiff:Orientation="6" and
    // <tiff:Orientation>6</tiff:Orientation>. A closing tag isn't followed by a digit and stays
    // unchanged. One digit replaces another, so the length of the block stays the same, and `text`
    // remains a valid view while the bytes change.
    for (size_t at = 0; (at = text.find(name, at)) != text.npos;) {
        at = text.find_first_not_of("=\"'> \t\r\n", at + name.size());
        if (at != text.npos && text[at] >= '1' && text[at] <= '8') block[at] = uint8_t('0' + orientation);
    }
}

void renewPacket(std::vector<uint8_t>& block, SIZE size, Behind behind, Originals originals) {
    orientPacket(block);
    // The continuation of a long packet must keep its bytes, so it is left out here just as in
    // orientPacket.
    if (!isRestOfPacket(asText(block))) dropAnnouncements(block, size, behind, originals);
}
