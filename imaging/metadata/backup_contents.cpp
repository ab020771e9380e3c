#include "imaging/metadata/backup_contents.h"

#include <algorithm>

#include "imaging/codecs/foreign_texts.h"
#include "imaging/metadata/jpeg_segments.h"
#include "imaging/metadata/tiff_exif.h"
#include "platform/base/bytes.h"

namespace {
constexpr uint8_t exifCode = 0xE1;
// Tags of TIFF files with texts of other programs or long descriptions are stored in these segments. Each contains the
// mark, the tag, its type and a part of the data; a tag can take several segments.
constexpr uint8_t tagCode = 0xEF;
constexpr std::string_view tagMark("TIFF tag\0", 9);
constexpr size_t tagHead = tagMark.size() + 3;

bool isTextOfTiff(const JpegSegment& segment) { return segment.code == tagCode && segment.head.starts_with(tagMark); }

bool beginsPage(const JpegSegment& segment) {
    return segment.code == exifCode && segment.head.starts_with(std::string_view("Exif\0", 5));
}

std::vector<uint8_t> dataOf(ByteStream& backup, const JpegSegment& segment) {
    std::vector<uint8_t> data = segmentBytes(backup, segment);
    data.erase(data.begin(), data.begin() + 4);
    return data;
}

void writeText(const ExifTagEntry& text, ByteStream& to) {
    constexpr size_t mostBytes = 65533 - tagHead;
    for (size_t at = 0; at < text.data.size(); at += mostBytes) {
        std::vector<uint8_t> data(tagMark.begin(), tagMark.end());
        data.insert(data.end(), {uint8_t(text.tag >> 8), uint8_t(text.tag), uint8_t(text.type)});
        const auto begin = text.data.begin() + ptrdiff_t(at);
        data.insert(data.end(), begin, begin + ptrdiff_t(std::min(mostBytes, text.data.size() - at)));
        writeSegment(to, tagCode, data);
    }
}

void addText(dsDoubleList<ExifTagEntry>& texts, std::span<const uint8_t> data) {
    const auto tag = uint16_t(data[tagMark.size()] << 8 | data[tagMark.size() + 1]);
    if (texts.empty() || texts.back().tag != tag) texts.push_back({tag, ExifType(data[tagHead - 1]), {}});
    texts.back().data.insert(texts.back().data.end(), data.begin() + tagHead, data.end());
}
} // namespace

void writeTiffSegments(const std::vector<TiffPageData>& pages, ByteStream& to) {
    constexpr size_t longText = 16 << 10;
    for (const TiffPageData& page : pages) {
        std::vector<uint8_t> block(exifMark.begin(), exifMark.end());
        dsDoubleList<ExifTagEntry> texts = page.texts;
        if (page.exif) {
            CImageExifData exif = *page.exif;
            for (const ExifTagEntry& entry : page.exif->GetImageList())
                if (entry.data.size() > longText && exif.RemoveImageTag(entry.tag)) texts.push_back(entry);
            block = buildExifBlock(exif, 0, 0, 0);
        }
        if (block.empty()) throw KxlError::unsupported; // too long for a segment
        writeSegment(to, exifCode, block);
        for (const ExifTagEntry& text : texts)
            writeText(text, to);
    }
}

std::vector<TiffPageData> tiffDataIn(ByteStream& backup) {
    std::vector<TiffPageData> pages;
    for (const JpegSegment& segment : segmentsFrom(backup, 0).all) {
        const std::vector<uint8_t> data = dataOf(backup, segment);
        if (beginsPage(segment))
            pages.push_back({parseExifBlock(data, MakerNotes::all), {}});
        else if (isTextOfTiff(segment) && data.size() > tagHead && !pages.empty())
            addText(pages.back().texts, data);
    }
    return pages;
}
