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
} // namespace

void dropOldThumbnails(std::vector<JpegMarker>& markers) {
    std::erase_if(markers, [](const JpegMarker& marker) { return starts(marker, headerMarker, "JFXX"); });
    dropFromResources(markers);
    dropFromRestsOfPackets(markers);
}
