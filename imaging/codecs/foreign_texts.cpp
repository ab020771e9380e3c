#include "imaging/codecs/foreign_texts.h"

#include <algorithm>

#include "imaging/core/formats.h"
#include "imaging/core/special_data.h"
#include "platform/base/bytes.h"
#include "platform/base/reader.h"

namespace {
constexpr uint16_t recordsId = 0x0404;

std::string_view textOf(const tagSpecialDataBlock& block) {
    return {static_cast<const char*>(block.data), block.data ? block.size : 0};
}

std::vector<uint8_t> bytesOf(std::string_view text) { return {text.begin(), text.end()}; }

// Each resource has a number, a name and data, both filled up to even lengths.
std::string_view recordsIn(std::string_view resources) {
    ByteReader reader({reinterpret_cast<const uint8_t*>(resources.data()), resources.size()}, true);
    while (reader.text(4) == "8BIM") {
        const uint16_t id = reader.u16();
        const size_t name = reader.u8();
        reader.skip(name + (name + 1) % 2);
        const std::string_view data = reader.text(reader.u32());
        if (id == recordsId) return data;
        reader.skip(data.size() % 2);
    }
    return {};
}

ForeignTexts textsOfJpeg(const SpecialDataSection& section) {
    ForeignTexts texts;
    std::string resources; // one file's may fill several blocks
    for (const tagSpecialDataBlock& block : section.all()) {
        const std::string_view text = textOf(block);
        if (block.tag == packetMarker && text.starts_with(packetMark))
            texts.packet = bytesOf(text.substr(packetMark.size()));
        if (block.tag == recordsMarker && text.starts_with(recordsMark)) resources += text.substr(recordsMark.size());
    }
    texts.records = bytesOf(recordsIn(resources));
    return texts;
}

ForeignTexts textsOfTiff(const SpecialDataSection& section) {
    ForeignTexts texts;
    for (const tagSpecialDataBlock& block : section.all()) {
        if (block.tag == packetTag) texts.packet = bytesOf(textOf(block));
        if (block.tag == recordsTag) texts.records = bytesOf(textOf(block));
        if (block.tag == resourcesTag && texts.records.empty()) texts.records = bytesOf(recordsIn(textOf(block)));
    }
    return texts;
}

// Behind the keyword: whether and how it is packed, which isn't allowed, then a language and the keyword in it.
ForeignTexts textsOfPng(const SpecialDataSection& section) {
    for (const tagSpecialDataBlock& block : section.all()) {
        const std::string_view text = textOf(block);
        constexpr size_t head = packetKeyword.size() + 2;
        if (!text.starts_with(packetKeyword) || text.size() < head || text[packetKeyword.size()] != 0) continue;
        const size_t language = text.find('\0', head), keyword = text.find('\0', std::min(language, text.size()) + 1);
        if (keyword != text.npos) return {bytesOf(text.substr(keyword + 1)), {}};
    }
    return {};
}
} // namespace

ForeignTexts textsFromOtherFormat(const KblImageRecord& image, int format) {
    if (!image.specialData || image.specialData->format == uint32_t(format)) return {};
    ForeignTexts texts;
    switch (image.specialData->format) {
    case jpegFormat: texts = textsOfJpeg(*image.specialData); break;
    case tiffFormat: texts = textsOfTiff(*image.specialData); break;
    case pngFormat: texts = textsOfPng(*image.specialData); break;
    default: break;
    }
    standPacketUpright(texts.packet);
    return texts;
}

std::shared_ptr<const CImageExifData> cameraDataOf(const KblImageRecord& image) {
    if (image.exif || !image.specialData || image.specialData->format != pngFormat) return image.exif;
    for (const tagSpecialDataBlock& block : image.specialData->all()) {
        if (block.tag != cameraChunk) continue;
        std::vector<uint8_t> data = bytesOf(exifMark);
        const std::string_view tags = textOf(block);
        data.insert(data.end(), tags.begin(), tags.end());
        const std::shared_ptr<CImageExifData> exif = parseExifBlock(data);
        constexpr int resolutionTags[] = {282, 283, 296};
        for (const int tag : resolutionTags) // PNG files have a place of their own for it, which counts
            if (exif && image.resolution.x > 0) exif->RemoveImageTag(tag);
        return exif;
    }
    return nullptr;
}

std::vector<uint8_t> resourceOf(std::span<const uint8_t> records) {
    std::vector<uint8_t> resource = bytesOf("8BIM");
    const auto size = uint32_t(records.size());
    resource.insert(resource.end(), {recordsId >> 8, recordsId & 0xFF, 0, 0}); // without a name
    resource.insert(resource.end(), {uint8_t(size >> 24), uint8_t(size >> 16), uint8_t(size >> 8), uint8_t(size)});
    resource.insert(resource.end(), records.begin(), records.end());
    if (size % 2) resource.push_back(0);
    return resource;
}

void standPacketUpright(std::span<uint8_t> block) {
    constexpr std::string_view name = "tiff:Orientation";
    const std::string_view text = asText(block);
    if (text.starts_with("http://ns.adobe.com/xmp/extension/")) return; // the rest of a large one has a checksum
    for (size_t at = 0; (at = text.find(name, at)) != text.npos;) {
        at = text.find_first_not_of("=\"'> \t\r\n", at + name.size());
        if (at != text.npos && text[at] >= '2' && text[at] <= '8') block[at] = '1';
    }
}
