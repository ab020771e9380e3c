#include "imaging/metadata/backup_contents.h"

#include <algorithm>

#include <fmt/format.h>

#include "common/xml/xml_element.h"
#include "imaging/codecs/foreign_texts.h"
#include "imaging/codecs/photoshop_resources.h"
#include "imaging/metadata/audio_notes.h"
#include "imaging/metadata/exif_tags.h"
#include "imaging/metadata/jpeg_segments.h"
#include "imaging/metadata/tiff_exif.h"
#include "platform/base/bytes.h"

namespace {
constexpr uint8_t exifCode = 0xE1, commentCode = 0xFE;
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

// Collects the lines for statementsIn().
class Statements {
public:
    void addTag(const ExifTagEntry& entry, size_t page) {
        constexpr int texts[] = {269, 270, 315, 33432, commentTag, 40091, 40092, 40093, 40094, 40095};
        const bool isText = std::ranges::find(texts, entry.tag) != std::end(texts);
        all.insert(fmt::format("Exif {} {} {}", page, entry.tag, isText ? entry.characters() : ""));
    }

    void addExif(const CImageExifData& exif, size_t page) {
        for (const auto* list :
             {&exif.GetImageList(), &exif.GetExifList(), &exif.GetGpsList(), &exif.interoperabilityList()})
            for (const ExifTagEntry& entry : *list)
                addTag(entry, page);
    }

    void addPacket(std::string_view packet) {
        packet = packet.substr(0, packet.find_last_not_of('\0') + 1);
        const Result<XmlElement> read = readXml(std::string(packet));
        if (read)
            addDescriptions(*read);
        else
            all.insert("packet " + std::string(packet)); // it can't be parsed here, but perhaps by another program
    }

    void addResources(std::string_view resources) {
        constexpr uint16_t digestId = 0x0425; // a checksum of the IPTC records
        for (const PhotoshopResource& resource : resourcesIn(resources)) {
            if (resource.id == recordsId)
                addRecords(resource.data);
            else if (resource.id != digestId && !resource.isThumbnail())
                all.insert(fmt::format("resource {}", resource.id));
        }
    }

    void addRecords(std::string_view records) {
        for (const IptcRecord& record : iptcRecordsIn(records))
            if (record.group > 1 && record.field > 0 && !record.isPreview())
                all.insert(fmt::format("record {} {} {}", record.group, record.field, record.data));
    }

    void addOther(ByteStream& backup, const JpegSegment& segment) {
        if (segment.belongsToPixels()) return;
        const std::string text(segment.code == commentCode ? asText(dataOf(backup, segment))
                                                           : segment.head.substr(0, segment.head.find('\0')));
        all.insert(fmt::format("segment {} {}", segment.code, text));
    }

    // All notes begin alike, so the whole sound is compared.
    void addNote(ByteStream& backup, const JpegSegments& segments) {
        MemoryStream sound;
        copyNote(backup, segments, sound);
        if (sound.size() > 0) all.insert("note " + std::string(asText(sound.take())));
    }

    std::set<std::string> all;

private:
    // Properties can be stored as attributes or as elements.
    void addDescriptions(const XmlElement& element) {
        if (element.name != "Description") {
            for (const XmlElement& child : element.children)
                addDescriptions(child);
            return;
        }
        for (const auto& [name, value] : element.attributes)
            add(name, value);
        for (const XmlElement& property : element.children)
            addProperty(property.name, property);
    }
    void addProperty(const std::string& name, const XmlElement& element) {
        if (element.children.empty()) add(name, element.text);
        for (const auto& [attribute, value] : element.attributes)
            if (attribute != "lang" && attribute != "parseType") add(name, value);
        for (const XmlElement& child : element.children)
            addProperty(name, child);
    }
    void add(const std::string& name, const std::string& value) {
        constexpr std::string_view changing[] = {"about",       "ModifyDate",  "MetadataDate",       "CreatorTool",
                                                 "InstanceID",  "DocumentID",  "OriginalDocumentID", "History",
                                                 "DerivedFrom", "Orientation", "HasExtendedXMP",     "Thumbnails",
                                                 "PageInfo"};
        if (std::ranges::find(changing, name) == std::end(changing)) all.insert("property " + name + " " + value);
    }
};
} // namespace

void writeTiffSegments(const std::vector<TiffPageData>& pages, ByteStream& to) {
    constexpr size_t longText = 16 << 10;
    for (const TiffPageData& page : pages) {
        std::vector<uint8_t> block(exifMark.begin(), exifMark.end());
        dsDoubleList<ExifTagEntry> texts = page.texts;
        if (page.exif) {
            CImageExifData exif = *page.exif;
            for (const ExifTagEntry& entry : page.exif->GetImageList())
                if ((entry.data.size() > longText || isOfMicroscope(entry.tag)) && exif.RemoveImageTag(entry.tag))
                    texts.push_back(entry);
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

std::set<std::string> statementsIn(ByteStream& backup) {
    Statements statements;
    std::string resources;
    const JpegSegments segments = segmentsFrom(backup, 0);
    statements.addNote(backup, segments);
    for (const JpegSegment& segment : segments.all) {
        if (beginsPage(segment) || isTextOfTiff(segment)) continue;
        const std::vector<uint8_t> data = dataOf(backup, segment);
        if (segment.head.starts_with(packetMark))
            statements.addPacket(asText(data).substr(packetMark.size()));
        else if (segment.head.starts_with(recordsMark))
            resources += asText(data).substr(recordsMark.size()); // these can take several segments
        else
            statements.addOther(backup, segment);
    }
    statements.addResources(resources);
    const std::vector<TiffPageData> pages = tiffDataIn(backup);
    for (size_t i = 0; i < pages.size(); ++i) {
        if (pages[i].exif) statements.addExif(*pages[i].exif, i);
        for (const ExifTagEntry& text : pages[i].texts) {
            switch (text.tag) {
            case packetTag: statements.addPacket(text.characters()); break;
            case recordsTag: statements.addRecords(text.characters()); break;
            case resourcesTag: statements.addResources(text.characters()); break;
            default: statements.addTag(text, i);
            }
        }
    }
    return statements.all;
}
