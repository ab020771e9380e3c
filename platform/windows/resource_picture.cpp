/*
 * Decodes stored pictures and turns their coverage into coloured pixels. readResourcePicture()
 * picks one scale and leaves the coverage pointing into the bytes it was given, so these must
 * outlive the picture. colorCoverage() relies on the coverage having exactly width times height
 * bytes.
 */
#include "platform/windows/resource_picture.h"

#include "platform/windows/resource_file.h"

std::optional<ResourcePicture> readResourcePicture(std::span<const uint8_t> bytes, int dpi) {
    ByteReader reader(bytes);
    ResourcePicture picture;
    picture.kind = ResourcePicture::Kind(reader.u8());
    picture.color = readText(reader);
    int scales = reader.u8();
    // Such a picture is only a name, so it needs no scales.
    if (picture.kind == ResourcePicture::Drawn) return reader.failed() ? std::nullopt : std::optional(picture);
    for (int i = 0; i < scales; ++i) {
        int own = reader.u16(), width = reader.u16(), height = reader.u16();
        auto coverage = reader.bytes(size_t(width) * size_t(height));
        if (reader.failed() || coverage.empty()) return std::nullopt;
        // The first scale is the fallback. With 96 and 144 stored, a dpi of 144 takes the second
        // and 120 stays with the first. Skipped scales are still read, to get past their bytes.
        if (i > 0 && own != dpi) continue;
        picture.width = width;
        picture.height = height;
        picture.coverage = coverage;
    }
    return scales > 0 ? std::optional(picture) : std::nullopt;
}

Pixels colorCoverage(const ResourcePicture& picture, COLORREF color) {
    Pixels pixels = createPixels({picture.width, picture.height, 32, true});
    if (!pixels) return nullptr;
    const uint8_t* coverage = picture.coverage.data();
    for (int y = 0; y < picture.height; ++y) {
        uint8_t* pixel = pixels->row(y);
        for (int x = 0; x < picture.width; ++x, pixel += 4) {
            int part = *coverage++;
            // Adding 127 rounds to the nearest value: 200 at coverage 128 gives 25727 / 255 = 100.
            pixel[0] = uint8_t((GetBValue(color) * part + 127) / 255);
            pixel[1] = uint8_t((GetGValue(color) * part + 127) / 255);
            pixel[2] = uint8_t((GetRValue(color) * part + 127) / 255);
            pixel[3] = uint8_t(part);
        }
    }
    return pixels;
}
