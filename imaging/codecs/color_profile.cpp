/*
 * Finds the ICC profile among the raw blocks kept from an image's file, copies it to another
 * image, or preserves it while the rest is removed. In JPEG data it is joined from numbered parts;
 * otherwise the first block with profileTag is the whole profile. keptProfile hides this
 * difference and returns only a profile for the requested colour space. The exported functions
 * work under image locks and return 0 if an image can't be locked.
 */
#include "imaging/codecs/color_profile.h"

#include <algorithm>
#include <map>

#include "imaging/codecs/foreign_texts.h"
#include "imaging/core/errors.h"
#include "imaging/core/formats.h"
#include "imaging/core/special_data.h"

namespace {
// An ICC profile begins with a header of 128 bytes, which names the colour space in four letters
// at position 16.
constexpr size_t colorsAt = 16, headSize = 128;

std::span<const uint8_t> bytesOf(const tagSpecialDataBlock& block) {
    return {static_cast<const uint8_t*>(block.data), block.data ? block.size : 0};
}

std::vector<uint8_t> joinedParts(const SpecialDataSection& section) {
    // The map sorts the parts by their numbers, whatever their order in the file. Of two parts
    // with the same number, the first is kept.
    std::map<uint8_t, std::span<const uint8_t>> parts;
    for (const tagSpecialDataBlock& block : section.all())
        if (isProfile(section, block))
            parts.emplace(bytesOf(block)[profilePartMark.size()], bytesOf(block).subspan(profilePartHead));
    std::vector<uint8_t> profile;
    for (const auto& [number, part] : parts)
        profile.insert(profile.end(), part.begin(), part.end());
    return profile;
}

std::vector<uint8_t> wholeProfile(const SpecialDataSection& section) {
    if (section.format == jpegFormat) return joinedParts(section);
    for (const tagSpecialDataBlock& block : section.all())
        if (isProfile(section, block)) return {bytesOf(block).begin(), bytesOf(block).end()};
    return {};
}
} // namespace

bool isProfile(const SpecialDataSection& section, const tagSpecialDataBlock& block) {
    if (section.format != jpegFormat) return block.tag == profileTag;
    const auto bytes = bytesOf(block);
    // More than 14 bytes are required because joinedParts reads the number at index 12 and takes
    // the data from 14 on without another check.
    return block.tag == profileMarker && bytes.size() > profilePartHead &&
           std::equal(profilePartMark.begin(), profilePartMark.end(), bytes.begin());
}

void keepProfile(KblImageRecord& image, int format, std::span<const uint8_t> profile) {
    if (profile.size() >= headSize) keepSpecialData(image, uint32_t(format), profileTag, profile);
}

std::vector<uint8_t> keptProfile(const KblImageRecord& image, std::string_view colors) {
    if (!image.specialData) return {};
    std::vector<uint8_t> profile = wholeProfile(*image.specialData);
    const bool fits =
        profile.size() >= headSize && std::equal(colors.begin(), colors.end(), profile.begin() + colorsAt);
    return fits ? profile : std::vector<uint8_t>();
}

int KblTransferColorProfile(HIMAGE from, HIMAGE to) {
    return kxlExported([&] {
        const ReadLock reading(from);
        const auto profile = reading ? keptProfile(*reading, "RGB ") : std::vector<uint8_t>();
        // Must come before the write lock: for the same image, that lock would be requested while
        // the read lock is still held.
        if (profile.empty() || from == to) return 0;
        WriteLock writing(to);
        if (!writing) return 0;
        // Stored as TIFF data, so that wholeProfile finds a single block even if the profile was
        // joined from JPEG parts.
        keepProfile(*writing, tiffFormat, profile);
        return 1;
    });
}

int KblDropAllButProfile(HIMAGE image) {
    return kxlExported([&] {
        WriteLock writing(image);
        if (!writing) return 0;
        // The camera data and the blocks are fetched before the call below removes them from the
        // image.
        const auto exif = cameraDataOf(*writing);
        const auto all = std::move(writing->specialData);
        if (!KblDropExifAndSpecialData(image)) return 0;
        if (CImageExifData colors = exif ? exif->adobeColors() : CImageExifData(); !colors.GetExifList().empty())
            writing->exif = std::make_shared<CImageExifData>(std::move(colors));
        // The blocks keep their old format and tag, so the parts of a JPEG profile stay separate
        // and can still be joined later.
        for (size_t i = 0; all && i < all->all().size(); ++i)
            if (const tagSpecialDataBlock& block = all->all()[i]; isProfile(*all, block))
                keepSpecialData(*writing, all->format, block.tag, bytesOf(block));
        return 1;
    });
}
