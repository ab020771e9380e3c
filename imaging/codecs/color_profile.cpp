#include "imaging/codecs/color_profile.h"

#include "imaging/core/special_data.h"

namespace {
constexpr size_t colorsAt = 16, headSize = 128;
} // namespace

void keepProfile(KblImageRecord& image, int format, std::span<const uint8_t> profile) {
    if (profile.size() >= headSize) keepSpecialData(image, uint32_t(format), profileTag, profile);
}

std::span<const uint8_t> keptProfile(const KblImageRecord& image, int format, std::string_view colors) {
    if (!image.specialData || image.specialData->format != uint32_t(format)) return {};
    for (const tagSpecialDataBlock& block : image.specialData->all()) {
        const std::span bytes(static_cast<const uint8_t*>(block.data), block.size);
        if (block.tag == profileTag && bytes.size() >= headSize &&
            std::equal(colors.begin(), colors.end(), bytes.begin() + colorsAt))
            return bytes;
    }
    return {};
}
