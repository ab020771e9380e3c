/*
 * Turns and mirrors pictures in files and in memory. The exported functions check their arguments
 * and hand over to turnStored(), which starts from the stored pixels, or to turnShown(), which
 * first takes the orientation into account. From there a file is rearranged as JPEG, decoded and
 * saved, or given only a new orientation. Where a file has to be decoded, it is checked for data
 * that would be lost before anything is written. Errors are thrown as KxlError and end in
 * kxlExported(), which turns them into a result of 0.
 */
#include "imaging/metadata/transforms.h"

#include <algorithm>
#include <set>

#include "imaging/animation/frames.h"
#include "imaging/codecs/foreign_texts.h"
#include "imaging/core/codec.h"
#include "imaging/core/exif_data.h"
#include "imaging/core/formats.h"
#include "imaging/core/image_info.h"
#include "imaging/core/image_sources.h"
#include "imaging/core/loading.h"
#include "imaging/core/pages.h"
#include "imaging/metadata/exif_files.h"
#include "imaging/metadata/exif_tags.h"
#include "imaging/metadata/file_rewrite.h"
#include "imaging/metadata/jpeg_segments.h"
#include "imaging/metadata/larger_files.h"
#include "imaging/metadata/picture_exif.h"
#include "imaging/metadata/tiff_exif.h"
#include "imaging/metadata/turned_jpeg.h"
#include "platform/base/path.h"

namespace {
Turn turnOf(int code) {
    // The check has to come before the cast, because joined() uses a Turn as an index into its
    // eight matrices.
    if (code < 0 || code > 7) throw KxlError::badArgument;
    return Turn(code);
}

void copyFileAsItIs(const char* source, const char* target) {
    if (!path::sameFile(source, target))
        rewriteFile(source, target, [](ByteStream& from, ByteStream& to) { copyRest(from, to, 0); });
}

int countPictures(const char* path) {
    const FormatCodec* codec = findCodec(heldFormat(path));
    // Formats without a reader count as one picture, so loadAll() compares nothing for them.
    if (!codec || !codec->reader) return 1;
    FileStream file(path);
    KblLoadRequest request;
    request.request = requestCount;
    codec->reader->read(file, request, Transfer(Transfer::load));
    return request.count;
}

// Throws if the file contains data that would be lost, even if the result is a new file, since users wouldn't notice.
OwnedImage loadAll(const char* path, int format) {
    const int count = countPictures(path);
    if (holdsMoreThanImages(path, format)) throw KxlError::unsupported;
    constexpr uint32_t everything = 0xFFFF;
    OwnedImage image(KblLoadImageFromFile(path, 0, format, everything, nullptr, nullptr, nullptr));
    if (!image) throw KxlError::read;
    // Pages and frames of an animation are counted separately, so it is enough if one of the
    // numbers fits. If neither does, some pictures weren't loaded, and saving would drop them.
    if (count > 1 && KblGetPageCount(image.get()) != count && KBLGetImageFramesNum(image.get()) != count)
        throw KxlError::unsupported;
    return image;
}

enum class From { stored, upright }; // whether to start with the stored pixels or with each page as it is displayed

void turnByDecoding(const char* source, const char* target, int format, From from, Turn turn) {
    if (format == macFormat && isQuarter(turn)) throw KxlError::unsupported; // pages of this format have a fixed size
    const auto whenRead = FileStamp::of(source);
    const OwnedImage image = loadAll(source, format);
    tagKxlFormatInfo settings;
    KxlGetFormatInfo(image.get(), settings);
    // Keeps a damaged file, since other tools may be able to recover more of it.
    if (settings.flags & tagKxlFormatInfo::incomplete && path::sameFile(source, target)) throw KxlError::damaged;
    if (from == From::upright) standUpright(image.get());
    if (turn != Turn::none) turnImage(image.get(), turn);
    if (format == gifFormat) { // saves all frames and texts
        // Asked for before saving, which changes the time of the file. If the time can't be set
        // afterwards, the picture is saved anyway, so this isn't an error.
        const auto time = timeAfterChange(target);
        if (KBLSaveImageFrames(image.get(), target, gifFormat, 0, 0, nullptr, nullptr) != 1) throw KxlError::write;
        if (time) (void)setFileTimes(target, *time);
        return;
    }
    settings.format = format;
    settings.flags |= tagKxlFormatInfo::samePicture;
    if (format != jpegFormat) {
        if (!KblSaveImageWithExif(nullptr, target, image.get(), &settings)) throw KxlError::write;
        return;
    }
    const auto write = [&](ByteStream& from, ByteStream& to) { writeTurnedJpeg(from, to, image.get(), turn); };
    rewriteFile(source, target, write, whenRead);
}

// Also used if nothing has to be rotated: then only the orientation is reset.
void turnStored(const char* source, const char* target, int format, Turn turn, bool exact) {
    // Other formats keep this value and are therefore always decoded.
    TurnLoss loss = TurnLoss::all;
    if (format == jpegFormat) {
        FileStream jpeg(source);
        loss = turnLoss(jpeg, turn);
    }
    // A JPEG file that would lose only an edge is rearranged nevertheless, unless `exact` is set.
    if (loss == TurnLoss::all || (exact && loss != TurnLoss::nothing))
        return turnByDecoding(source, target, format, From::stored, turn);
    rewriteFile(source, target,
                [&](ByteStream& from, ByteStream& to) { turnJpeg(from, to, turn, TurnedExif::upright); });
}

bool hasTurnedPage(const char* path) {
    FileStream file(path);
    std::set<uint64_t> seen; // damaged files can contain cycles
    bool found = false;
    // readTiffExif() moves `page` on to the next one, and 0 ends the list.
    for (uint64_t page = firstTiffPage; !found && page != 0 && seen.insert(page).second;)
        found = turnOfOrientation(readTiffExif(file, page).get()) != Turn::none;
    // Without this check, a page that can't be read would pass for an upright one, and the file
    // would count as done.
    if (file.hasFailed()) throw KxlError::read;
    return found;
}

Turn turnOfPhotograph(const char* path) {
    FileStream file(path);
    const std::shared_ptr<CImageExifData> exif = parseExifBlock(exifBlock(file));
    if (file.hasFailed()) throw KxlError::read;
    return turnOfOrientation(exif.get());
}

// Returns the turn that combines both.
Turn joined(Turn first, Turn second) {
    struct Axes {
        int xx, xy, yx, yy;
        bool operator==(const Axes&) const = default;
    };
    static constexpr Axes matrices[] = {{1, 0, 0, 1},   {1, 0, 0, -1}, {-1, 0, 0, 1}, {0, -1, 1, 0},
                                        {-1, 0, 0, -1}, {0, 1, -1, 0}, {0, 1, 1, 0},  {0, -1, -1, 0}}; // by Turn
    const Axes &a = matrices[size_t(first)], &b = matrices[size_t(second)];
    // The second matrix is multiplied by the first, and the order matters: right and then
    // flipHorizontally gives {0, 1, 1, 0}, which is transpose, but the other way round gives {0,
    // -1, -1, 0}, which is transverse.
    const Axes both{b.xx * a.xx + b.xy * a.yx, b.xx * a.xy + b.xy * a.yy, b.yx * a.xx + b.yy * a.yx,
                    b.yx * a.xy + b.yy * a.yy};
    // Always finds one, since any two of these eight matrices multiply to one of the eight.
    return Turn(std::ranges::find(matrices, both) - matrices);
}

dsDoubleList<ExifTagEntry> textsOfScan(const char* path) {
    FileStream file(path);
    return readTiffTexts(file, firstTiffPage);
}

// Pixels that the images of this library can't hold, such as those of scans in 16 bits, stay as they are: only the
// orientation changes.
void turnByOrientation(const char* path, Turn turn) {
    // Needs no target: turnShown() comes here only with a turn, and only KblTransformShown()
    // passes one, with the same path twice.
    auto exif = KblPictureExif::Open(path);
    // Of several pages, only one would get the new orientation.
    if (!exif || countPictures(path) != 1) throw KxlError::unsupported;
    const Turn wanted = joined(turnOfOrientation(exif->Get()), turn);
    uint32_t orientation = 1;
    // Ends at 8 at the latest, since 1 to 8 cover all turns. For orientation 6 and another turn to
    // the right, `wanted` is Turn::half, which is found at 3.
    while (Turn(KblTransformOfOrientation(int(orientation))) != wanted)
        ++orientation;
    exif->SetImageTag(ExifTagEntry::number(orientationTag, ExifType::shortNumber, orientation));
    for (ExifTagEntry& text : textsOfScan(path))
        if (text.tag == packetTag) {
            orientPacket(text.data, int(orientation)); // some programs prefer the orientation in the XMP packet
            exif->SetImageTag(text);
        }
    if (!exif->Write()) throw KxlError::write;
}

// Rotates a file relative to how it is displayed.
void turnShown(const char* source, const char* target, int format, Turn turn, bool exact) {
    // TIFF pages can each have their own orientation, so for them standUpright() does this part
    // after loading.
    const Turn shown = format == jpegFormat ? turnOfPhotograph(source) : Turn::none;
    const bool isUpright = format == tiffFormat ? !hasTurnedPage(source) : shown == Turn::none;
    if (isUpright && turn == Turn::none) return copyFileAsItIs(source, target);
    if (format == tiffFormat && turn != Turn::none && holdsMoreThanImages(source, format))
        return turnByOrientation(source, turn);
    // Without a turn, TIFF files that hold more than images come here too and are refused by
    // loadAll().
    if (format == tiffFormat) return turnByDecoding(source, target, format, From::upright, turn);
    // The turns can cancel out, as orientation 6 and code 5 do. turnStored() then still resets the
    // orientation.
    turnStored(source, target, format, joined(shown, turn), exact);
}
} // namespace

Turn turnOfOrientation(const CImageExifData* exif) {
    const ExifTagEntry* orientation = exif ? exif->FindImageTag(274) : nullptr;
    return Turn(orientation ? KblTransformOfOrientation(int(orientation->word())) : 0);
}

int KblTransformOfOrientation(int orientation) {
    static constexpr Turn turns[] = {Turn::none,  Turn::none,           Turn::flipHorizontally,
                                     Turn::half,  Turn::flipVertically, Turn::transpose,
                                     Turn::right, Turn::transverse,     Turn::left};
    // An orientation outside 1 to 8 counts as upright. The first entry of the table is never read
    // and only makes the orientation the index.
    return orientation > 0 && size_t(orientation) < std::size(turns) ? int(turns[orientation]) : 0;
}

HIMAGE KblLoadUprightImage(HWND parent, const char* path, std::stop_token stop) {
    return kxlExported([&] {
        OwnedImage image(KblLoadImageWithExif(parent, path, stop));
        if (image) standUpright(image.get());
        return image.release();
    });
}

int KxlJpegLossless(const char* source, const char* target, int code) {
    return kxlExported([&] {
        if (!source || !target) throw KxlError::badArgument;
        const Turn turn = turnOf(code);
        // Unlike turnStored(), this neither asks for the loss beforehand nor falls back on
        // decoding.
        rewriteFile(source, target,
                    [&](ByteStream& from, ByteStream& to) { turnJpeg(from, to, turn, TurnedExif::sizeOnly); });
        return 1;
    });
}

int KblTransformBitmap(const char* source, const char* target, int code, int requireExact) {
    return kxlExported([&] {
        if (!source || !target) throw KxlError::badArgument;
        const Turn turn = turnOf(code);
        if (turn == Turn::none)
            copyFileAsItIs(source, target);
        else
            turnStored(source, target, heldFormat(source), turn, requireExact != 0);
        return 1;
    });
}

int KblTransformByFlag(const char* source, const char* target) {
    return kxlExported([&] {
        if (!source || !target) throw KxlError::badArgument;
        const int format = heldFormat(source);
        if (format != jpegFormat && format != tiffFormat) return 0;
        turnShown(source, target, format, Turn::none, true);
        return 1;
    });
}

int KblTransformShown(const char* path, int code, int requireExact) {
    return kxlExported([&] {
        if (!path) throw KxlError::badArgument;
        turnShown(path, path, heldFormat(path), turnOf(code), requireExact != 0);
        return 1;
    });
}

HIMAGE KblTransformHIMAGE(HIMAGE image, int code, int copy) {
    return kxlExported([&]() -> HIMAGE {
        const Turn turn = turnOf(code);
        if (turn == Turn::none) return 0;
        OwnedImage own;
        // A quarter turn needs an image of other width and height, so it works on a duplicate even
        // without `copy`, and the caller's image stays as it was.
        if (copy || isQuarter(turn)) {
            own = OwnedImage(KblImageDuplicate(image));
            image = own.get();
        }
        turnImage(image, turn);
        // A duplicate belongs to the caller from here on. Without one, the handle that was passed
        // in is returned.
        return own ? own.release() : image;
    });
}
