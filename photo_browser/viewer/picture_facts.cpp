/*
 * Prefers the facts stored in the file and falls back to the loaded image when the file is out of
 * reach or its data is incomplete.
 */
#include "photo_browser/viewer/picture_facts.h"

#include <fmt/format.h>

#include "imaging/core/formats.h"
#include "imaging/core/images.h"
#include "imaging/metadata/photograph.h"
#include "platform/shell/volumes.h"

PictureFacts PictureFacts::Of(const std::string& path, HIMAGE image) {
    PictureFacts facts;
    tagKblFileInfo info{};
    if (!isOutOfReach(path) && KblGetShownInfo(path.c_str(), &info)) {
        KblFormatRecord format{};
        KBLGetFormatName(info.format, &format);
        facts = {info.width, info.height, info.bpp, info.xDpi, info.yDpi, format.name};
    }
    // Replaces only size and depth: a resolution or format already found in the file is kept.
    if (!facts.IsKnown()) {
        facts.width = KBLWidth(image);
        facts.height = KBLHeight(image);
        facts.bitsPerPixel = KBLbpp(image);
    }
    return facts;
}

std::string PictureFacts::GetPixelText() const {
    return IsKnown() ? fmt::format("{} x {} x {}", width, height, bitsPerPixel) : "";
}
