#include "platform/graphics/print_service/jpeg_picture.h"

#include <algorithm>

#include "platform/base/bytes.h"

namespace {
constexpr uint8_t mark = 0xFF, firstMarker = 0xC0, firstRestart = 0xD0, startOfImage = 0xD8, endOfImage = 0xD9,
                  startOfScan = 0xDA, header = 0xE0, comment = 0xFE;
constexpr size_t headerSize = 18; // of a JFIF header without a thumbnail, including its marker

// Returns the position of the next marker that isn't part of compressed pixels, or the end.
size_t nextMarker(std::span<const uint8_t> jpeg, size_t at) {
    for (const std::string_view bytes = asText(jpeg);; ++at) {
        at = std::min(bytes.find(char(mark), at), bytes.size());
        if (at + 1 >= bytes.size()) return bytes.size();
        const uint8_t code = jpeg[at + 1];
        // Lower codes are found in damaged pixels. Decoders skip them, too.
        const bool isInPixels = code < firstMarker || code == mark || (code >= firstRestart && code <= startOfImage);
        if (!isInPixels) return at;
    }
}

// `segment` begins with its marker.
bool isNeeded(std::span<const uint8_t> segment) {
    constexpr std::string_view marks[] = {"JFIF", "ICC_PROFILE", "Adobe"};
    const std::string_view data = asText(segment.subspan(4));
    if (segment[1] < header) return true;
    return segment[1] != comment && std::ranges::any_of(marks, [&](auto name) { return data.starts_with(name); });
}
} // namespace

std::vector<uint8_t> pictureOnly(std::span<const uint8_t> jpeg) {
    std::vector<uint8_t> picture = {mark, startOfImage};
    const auto copy = [&](size_t begin, size_t end) {
        picture.insert(picture.end(), jpeg.begin() + ptrdiff_t(begin), jpeg.begin() + ptrdiff_t(end));
    };
    bool isInScan = false;
    for (size_t at = 2;;) {
        const size_t marker = nextMarker(jpeg, at);
        if (isInScan) copy(at, marker);
        if (marker + 4 > jpeg.size() || jpeg[marker + 1] == endOfImage) break;
        at = std::min(jpeg.size(), marker + 2 + size_t(jpeg[marker + 2] << 8 | jpeg[marker + 3]));
        if (at < marker + 4) break; // damaged
        isInScan = jpeg[marker + 1] == startOfScan;
        if (!isNeeded(jpeg.subspan(marker, at - marker))) continue;
        if (jpeg[marker + 1] == header && at > marker + headerSize) {
            copy(marker, marker + headerSize);
            picture[picture.size() - headerSize + 2] = 0; // the new length, and a thumbnail without pixels
            picture[picture.size() - headerSize + 3] = headerSize - 2;
            picture[picture.size() - 2] = picture[picture.size() - 1] = 0;
        } else {
            copy(marker, at);
        }
    }
    picture.insert(picture.end(), {mark, endOfImage});
    return picture;
}
