#include "imaging/codecs/old_thumbnails.h"

#include <algorithm>
#include <map>

#include "imaging/codecs/foreign_texts.h"
#include "imaging/codecs/photoshop_resources.h"
#include "platform/base/bytes.h"
#include "platform/base/reader.h"

namespace {
constexpr int headerMarker = 0xE0;

bool starts(const JpegMarker& marker, int code, std::string_view mark) {
    return marker.code == code && asText(marker.data).starts_with(mark);
}

// The resources of one file may fill several markers, and a thumbnail may begin in one and end in the next.
void dropFromResources(std::vector<JpegMarker>& markers) {
    const auto hasResources = [](const JpegMarker& marker) { return starts(marker, recordsMarker, recordsMark); };
    std::vector<uint8_t> resources;
    for (const JpegMarker& marker : markers)
        if (hasResources(marker))
            resources.insert(resources.end(), marker.data.begin() + ptrdiff_t(recordsMark.size()), marker.data.end());
    if (!dropThumbnails(resources)) return;
    auto rest = resources.cbegin();
    for (JpegMarker& marker : markers) {
        if (!hasResources(marker)) continue;
        const ptrdiff_t size =
            std::min(ptrdiff_t(marker.data.size() - recordsMark.size()), ptrdiff_t(resources.cend() - rest));
        marker.data.resize(recordsMark.size());
        marker.data.insert(marker.data.end(), rest, rest + size);
        rest += size;
    }
    std::erase_if(markers, [&](const JpegMarker& marker) {
        return hasResources(marker) && marker.data.size() == recordsMark.size();
    });
}

// Each part names its packet, tells how long that is and where the part belongs in it. Lengths stay as they are.
void dropFromRestsOfPackets(std::vector<JpegMarker>& markers) {
    constexpr size_t nameSize = 32, headSize = restOfPacketMark.size() + nameSize + 8;
    std::map<std::string_view, std::map<uint32_t, std::span<uint8_t>>> packets;
    for (JpegMarker& marker : markers) {
        if (!starts(marker, packetMarker, restOfPacketMark) || marker.data.size() < headSize) continue;
        ByteReader reader(marker.data, true);
        reader.skip(restOfPacketMark.size());
        const std::string_view name = reader.text(nameSize);
        reader.skip(4);
        packets[name][reader.u32()] = std::span(marker.data).subspan(headSize);
    }
    for (const auto& [name, parts] : packets) {
        std::vector<uint8_t> packet;
        for (const auto& [place, part] : parts)
            packet.insert(packet.end(), part.begin(), part.end());
        blankThumbnails(packet);
        auto from = packet.cbegin();
        for (const auto& [place, part] : parts) {
            std::copy_n(from, part.size(), part.begin());
            from += ptrdiff_t(part.size());
        }
    }
}

// Of a JPEG file that begins here; 0: it is none.
size_t pictureSize(std::span<const uint8_t> bytes) {
    constexpr int startOfScan = 0xDA, firstSegment = 0xC0, restart = 0xD0, endOfImage = 0xD9;
    size_t at = 2;
    for (int code = 0; code != startOfScan;) {
        if (bytes.size() < at + 4 || bytes[at] != 0xFF) return 0;
        code = bytes[at + 1];
        if (code < firstSegment || (code >= restart && code <= endOfImage)) return 0;
        at += 2 + size_t(bytes[at + 2] << 8 | bytes[at + 3]);
    }
    const size_t end = asText(bytes).find("\xFF\xD9", at);
    return end == std::string_view::npos ? 0 : end + 2;
}
} // namespace

bool blankPictures(std::span<uint8_t> data) {
    bool found = false;
    for (size_t at = 0; (at = asText(data).find("\xFF\xD8\xFF", at)) != std::string_view::npos; ++at)
        if (const size_t size = pictureSize(data.subspan(at)); size > 0) {
            std::ranges::fill(data.subspan(at, size), uint8_t(0));
            found = true;
        }
    return found;
}

void dropOldThumbnails(std::vector<JpegMarker>& markers) {
    std::erase_if(markers, [](const JpegMarker& marker) { return starts(marker, headerMarker, "JFXX"); });
    dropFromResources(markers);
    dropFromRestsOfPackets(markers);
}
