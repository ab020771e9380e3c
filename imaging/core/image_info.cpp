/*
 * Stores and hands out what an image keeps besides its pixels: format, resolution, Exif data,
 * special data and GIF texts. Functions that copy between two images go through transfer(), which
 * locks both records and runs a small lambda on them; the others lock their single image
 * themselves. The defaults for JPEG quality and maker notes belong to the whole process and are
 * atomics, so they need no image lock.
 */
#include "imaging/core/image_info.h"

#include <atomic>

#include "imaging/core/errors.h"
#include "imaging/core/exif_data.h"
#include "imaging/core/frame_extra.h"
#include "imaging/core/image_store.h"
#include "imaging/core/special_data.h"

namespace {
std::atomic<int> jpegQuality = 80;
std::atomic<int> keepMakerNote = 0;

// The target keeps its own subsampling and reserved fields in both directions: setting leaves
// those of the image alone, getting those of the caller. KblTransferFormatData() assigns the whole
// struct instead.
void copyStored(const tagKxlFormatInfo& from, tagKxlFormatInfo& to) {
    const int subsampling = to.subsampling, reserved = to.reserved;
    to = from;
    to.subsampling = subsampling;
    to.reserved = reserved;
}

// Returns 0 without calling copy if a handle is 0, both are the same or a lock isn't granted.
template <typename Copy>
int transfer(HIMAGE from, HIMAGE to, Copy copy) {
    return kxlExported([&] {
        if (!from || !to || from == to) return 0;
        ReadLock source(from);
        WriteLock target(to);
        if (!source || !target) return 0;
        copy(*source, *target);
        return 1;
    });
}
} // namespace

int KxlSetFormatInfo(HIMAGE image, tagKxlFormatInfo& info) {
    return kxlExported([&] {
        WriteLock writing(image);
        if (writing) copyStored(info, writing->format);
        return writing ? 1 : 0;
    });
}

int KxlGetFormatInfo(HIMAGE image, tagKxlFormatInfo& info) {
    return kxlExported([&] {
        ReadLock reading(image);
        if (reading) copyStored(reading->format, info);
        return reading ? 1 : 0;
    });
}

int KblTransferFormatData(HIMAGE from, HIMAGE to) {
    return transfer(from, to,
                    [](const KblImageRecord& source, KblImageRecord& target) { target.format = source.format; });
}

int TransferImageInfoBlock(HIMAGE from, HIMAGE to) {
    return transfer(
        from, to, [](const KblImageRecord& source, KblImageRecord& target) { target.resolution = source.resolution; });
}

// Copies the texts of a GIF file.
static void copyTexts(const KblImageRecord& source, KblImageRecord& target) {
    const AnimFrameExtra* const own = source.animInfo.get();
    if (!own || (own->comment.empty() && own->frameTitle.empty() && own->animationText.empty())) return;
    // A target without such data gets its own pixel size as screen size, not that of the source.
    if (!target.animInfo) {
        target.animInfo = std::make_shared<AnimFrameExtra>();
        target.animInfo->screenWidth = target.pixels->width;
        target.animInfo->screenHeight = target.pixels->height;
    }
    target.animInfo->comment = own->comment;
    target.animInfo->frameTitle = own->frameTitle;
    target.animInfo->animationText = own->animationText;
}

int KblSetResolution(HIMAGE image, double dotsPerInch) {
    return kxlExported([&] {
        const WriteLock writing(image);
        if (writing) writing->resolution = {Resolution::inch, dotsPerInch, dotsPerInch};
        return writing ? 1 : 0;
    });
}

int KblTransferExifData(HIMAGE from, HIMAGE to) {
    return transfer(from, to, [](const KblImageRecord& source, KblImageRecord& target) {
        // A new object, since a shared pointer would let changes to one image's Exif data show in
        // the other.
        target.exif = source.exif ? std::make_shared<CImageExifData>(*source.exif) : nullptr;
        target.resolution = source.resolution;
        // Unlike Exif data, the target's special data stay if the source has none.
        if (source.specialData) target.specialData = source.specialData->copy();
        copyTexts(source, target);
    });
}

void KxlKeepResolution(HIMAGE image, const std::function<void()>& action) {
    kxlExported([&] {
        Resolution own;
        std::shared_ptr<const CImageExifData> before;
        // This lock ends before the action runs, so that it doesn't keep other threads from
        // writing. The shared pointer keeps the old Exif data alive if the action replaces them.
        if (const ReadLock reading(image); reading) {
            own = reading->resolution;
            before = reading->exif;
        }
        action();
        const WriteLock writing(image);
        if (writing && own.x > 0) writing->resolution = own;
        if (writing && writing->exif && before) writing->exif->takeResolutions(*before);
    });
}

int KblGetDefaultJpegQuality() { return jpegQuality; }

int KblSetDefaultJpegQuality(int quality) {
    if (quality < 1 || quality > 100) return 0;
    jpegQuality = quality;
    return 1;
}

int KblExifGetKeepMakerNote() { return keepMakerNote; }

int KblExifSetKeepMakerNote(int keep) {
    keepMakerNote = keep;
    return 1;
}
