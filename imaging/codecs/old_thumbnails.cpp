#include "imaging/codecs/old_thumbnails.h"

#include <algorithm>
#include <map>

#include "imaging/codecs/foreign_texts.h"
#include "imaging/codecs/photoshop_resources.h"
#include "platform/base/bytes.h"
#include "platform/base/reader.h"

using namespace std::string_view_literals;

namespace {
constexpr int headerMarker = 0xE0;
constexpr std::string_view endOfPicture = "\xFF\xD9";

bool starts(const JpegMarker& marker, int code, std::string_view mark) {
    return marker.code == code && asText(marker.data).starts_with(mark);
}

// Resources can be spread over several markers, and a thumbnail can begin in one and end in the next.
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

void put(uint8_t* at, size_t number) {
    for (int i = 0; i < 4; ++i)
        at[i] = uint8_t(number >> 8 * (3 - i));
}

// Long XMP packets are continued in further markers. Each of these contains the packet's name and total length, and the
// offset of its part.
void dropFromRestsOfPackets(std::vector<JpegMarker>& markers, Originals originals) {
    constexpr size_t nameSize = 32, lengthAt = restOfPacketMark.size() + nameSize, placeAt = lengthAt + 4,
                     headSize = placeAt + 4;
    std::map<std::string, std::map<uint32_t, JpegMarker*>> packets;
    for (JpegMarker& marker : markers) {
        if (!starts(marker, packetMarker, restOfPacketMark) || marker.data.size() < headSize) continue;
        ByteReader reader(marker.data, true);
        reader.skip(restOfPacketMark.size());
        const std::string_view name = reader.text(nameSize);
        reader.skip(4);
        packets[std::string(name)][reader.u32()] = &marker;
    }
    for (const auto& [name, parts] : packets) {
        std::vector<uint8_t> packet;
        for (const auto& [place, part] : parts)
            packet.insert(packet.end(), part->data.begin() + headSize, part->data.end());
        const size_t before = packet.size();
        dropAnnouncements(packet, {}, Behind::all, originals);
        if (packet.size() == before) continue;
        size_t at = 0;
        for (const auto& [place, part] : parts) {
            const size_t size = std::min(part->data.size() - headSize, packet.size() - at);
            std::copy_n(packet.begin() + ptrdiff_t(at), size, part->data.begin() + headSize);
            part->data.resize(headSize + size);
            put(&part->data[lengthAt], packet.size());
            put(&part->data[placeAt], at);
            at += size;
        }
    }
    std::erase_if(markers, [&](const JpegMarker& marker) {
        return starts(marker, packetMarker, restOfPacketMark) && marker.data.size() == headSize;
    });
}

// Cuts off what follows the last end of a picture. Damaged data can contain thousands of beginnings without an end, and
// the search from each of them would read everything that follows.
std::span<const uint8_t> upToLastEnd(std::span<const uint8_t> bytes) {
    const size_t end = asText(bytes).rfind(endOfPicture);
    return bytes.first(end == std::string_view::npos ? 0 : end + endOfPicture.size());
}

// Returns the size of the JPEG file that begins at this position, or 0 if there is none. `bytes` must come from
// upToLastEnd().
size_t pictureSize(std::span<const uint8_t> bytes, size_t begin) {
    constexpr int startOfScan = 0xDA, firstSegment = 0xC0, restart = 0xD0, endOfImage = 0xD9;
    constexpr int mostSegments = 1000; // more than an undamaged file has
    size_t at = begin + 2;
    for (int code = 0, count = 0; code != startOfScan; ++count) {
        if (count == mostSegments || bytes.size() < at + 4 || bytes[at] != 0xFF) return 0;
        code = bytes[at + 1];
        if (code < firstSegment || (code >= restart && code <= endOfImage)) return 0;
        at += 2 + size_t(bytes[at + 2] << 8 | bytes[at + 3]);
    }
    const size_t end = asText(bytes).find(endOfPicture, at);
    return end == std::string_view::npos ? 0 : end + endOfPicture.size() - begin;
}

// Removes previews that some cameras store in markers of their own, where a preview can continue in the next markers.
void dropPreviews(std::vector<JpegMarker>& markers) {
    constexpr int first = 0xE2, last = 0xE5;
    const auto isPreview = [](const JpegMarker& marker) {
        constexpr std::string_view beginnings[] = {"\xFF\xD8\xFF", "QVGA\0\xFF\xD8\xFF"sv, "BGTH\xFF\xD8\xFF"};
        return marker.code >= first && marker.code <= last &&
               std::ranges::any_of(beginnings, [&](auto text) { return asText(marker.data).starts_with(text); });
    };
    const auto goesOn = [&](const JpegMarker& marker, const JpegMarker& next) {
        return next.code >= marker.code && next.code <= std::min(marker.code + 1, last);
    };
    std::vector<JpegMarker> kept;
    for (auto begin = markers.begin(), end = begin; begin != markers.end(); begin = end) {
        std::vector<uint8_t> joined; // data of consecutive markers that may contain one preview
        do
            joined.insert(joined.end(), end->data.begin(), end->data.end());
        while (++end != markers.end() && goesOn(end[-1], *end));
        const std::span<const uint8_t> pictures = upToLastEnd(joined);
        size_t at = 0, previewEnd = 0;
        for (auto marker = begin; marker != end; ++marker) {
            const size_t size = marker->data.size();
            if (at >= previewEnd && isPreview(*marker)) {
                const size_t start = at + asText(marker->data).find('\xFF');
                // If it is damaged, only this marker is removed.
                previewEnd = start + std::max<size_t>(pictureSize(pictures, start), 1);
            }
            if (at >= previewEnd) kept.push_back(std::move(*marker));
            at += size;
        }
    }
    markers = std::move(kept);
}

// Data about a picture's origin (JUMBF) and FlashPix data can contain thumbnails that are split between markers.
void blankSplitPictures(std::vector<JpegMarker>& markers) {
    const struct {
        int code;
        std::string_view mark;
        size_t headSize;
    } kinds[] = {{0xEB, "JP", 16}, {0xE2, "FPXR", 13}};
    for (const auto& [code, mark, headSize] : kinds) {
        std::vector<std::span<uint8_t>> parts;
        std::vector<uint8_t> all;
        for (JpegMarker& marker : markers)
            if (starts(marker, code, mark) && marker.data.size() > headSize) {
                parts.push_back(std::span(marker.data).subspan(headSize));
                all.insert(all.end(), parts.back().begin(), parts.back().end());
            }
        if (!blankPictures(all)) continue;
        auto from = all.cbegin();
        for (const std::span<uint8_t> part : parts) {
            std::copy_n(from, part.size(), part.begin());
            from += ptrdiff_t(part.size());
        }
    }
}
} // namespace

bool blankPictures(std::span<uint8_t> data) {
    const std::span<const uint8_t> pictures = upToLastEnd(data);
    bool found = false;
    for (size_t at = 0; (at = asText(pictures).find("\xFF\xD8\xFF", at)) != std::string_view::npos; ++at)
        if (const size_t size = pictureSize(pictures, at); size > 0) {
            std::ranges::fill(data.subspan(at, size), uint8_t(0));
            found = true;
        }
    return found;
}

void dropOldThumbnails(std::vector<JpegMarker>& markers, Originals originals) {
    std::erase_if(markers, [](const JpegMarker& marker) { return starts(marker, headerMarker, "JFXX"); });
    dropFromResources(markers);
    dropFromRestsOfPackets(markers, originals);
    dropPreviews(markers);
    blankSplitPictures(markers);
}
