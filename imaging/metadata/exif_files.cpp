/*
 * Exported functions that read, write, compare and remove the Exif data of image files and of
 * loaded images. exifOfStream() chooses by the file's content between JPEG segments and TIFF
 * directories; for other formats the data live in a side file next to the image. Objects made from
 * files belong to the caller, whereas those attached to a loaded image stay with it and are
 * fetched under its lock.
 */
#include "imaging/metadata/exif_files.h"

#include "imaging/codecs/exif_thumbnail.h"
#include "imaging/core/codec.h"
#include "imaging/core/formats.h"
#include "imaging/core/image_info.h"
#include "imaging/core/loading.h"
#include "imaging/core/refusals.h"
#include "imaging/core/saving.h"
#include "imaging/metadata/file_rewrite.h"
#include "imaging/metadata/jpeg_exif.h"
#include "imaging/metadata/tiff_exif.h"
#include "platform/base/bytes.h"
#include "platform/base/path.h"
#include "platform/base/replace_file.h"

namespace {
bool isJpegName(const char* path) { return path::hasExtension(path, ".jpg") || path::hasExtension(path, ".jpeg"); }

// Returns a separate object that the caller owns.
CImageExifData* handOut(const std::shared_ptr<CImageExifData>& exif) {
    // Moves the tags out of the shared object, so this must only get data that nothing else uses.
    return exif ? new CImageExifData(std::move(*exif)) : nullptr;
}

std::shared_ptr<CImageExifData> exifOfStream(ByteStream& stream, const char* path) {
    const int format = detectExifContainer(stream);
    if (format == jpegFormat) return parseExifBlock(exifBlock(stream));
    if (format == tiffFormat) return readTiffExif(stream);
    return path ? loadSideExif(path) : nullptr;
}

int containerOf(const char* path) { // web pages and messengers give photographs wrong extensions
    FileStream file(path);
    return detectExifContainer(file);
}

std::shared_ptr<CImageExifData> loadBlockFile(const std::string& path) {
    FileStream file(path);
    // At most 1 MiB is read, and whatever lies behind it is ignored.
    return parseExifBlock(file.readBlock(1 << 20));
}
} // namespace

std::shared_ptr<CImageExifData> loadSideExif(const std::string& imagePath) {
    // The extension is appended, not replaced: photo.png has photo.png.exif.
    const std::string path = imagePath + ".exif";
    return fileExists(path) ? loadBlockFile(path) : nullptr;
}

CImageExifData* KxlCreateExifSection(HIMAGE image, int withVersion) {
    return kxlExported([&]() -> CImageExifData* {
        CImageExifData fresh;
        if (withVersion) {
            fresh.SetExifTag(ExifTagEntry::bytes(36864, "0220"));
            // SetExifTag() added this tag along with the version, because the list was empty. Only
            // 36864 is to remain.
            fresh.RemoveExifTag(40960);
        }
        // Without an image the new object belongs to the caller. With one, the image keeps it, and
        // data that it already has are returned unchanged, so `withVersion` then has no effect.
        if (!image) return new CImageExifData(std::move(fresh));
        const WriteLock writing(image);
        if (!writing) return nullptr;
        if (!writing->exif) writing->exif = std::make_shared<CImageExifData>(std::move(fresh));
        return writing->exif.get();
    });
}

CImageExifData* KxlExifGetDataPtr(HIMAGE image) {
    return kxlExported([&] {
        const ReadLock reading(image);
        return reading ? reading->exif.get() : nullptr;
    });
}

int KxlExifPresent(HIMAGE image) { return KxlExifGetDataPtr(image) ? 1 : 0; }

dsDoubleList<ImageInfoField>* KxlExifGetShortInfo(HIMAGE image) {
    return kxlExported([&]() -> dsDoubleList<ImageInfoField>* {
        const ReadLock reading(image);
        if (!reading || !reading->exif) return nullptr;
        auto list = reading->exif->GetShortInfoTags();
        // An empty list is reported as null. Otherwise the caller must free it with
        // KxlExifDeleteShortInfo().
        return list.empty() ? nullptr : new dsDoubleList<ImageInfoField>(std::move(list));
    });
}

void KxlExifDeleteShortInfo(dsDoubleList<ImageInfoField>*& list) { delete std::exchange(list, nullptr); }

CImageExifData* KblGetImageExifData(const char* path, tagSTREAMCB* stream) {
    return kxlExported([&]() -> CImageExifData* {
        if (!stream && !path) return nullptr;
        if (!stream) {
            FileStream file(path);
            return handOut(exifOfStream(file, path));
        }
        CallbackStream own(stream);
        const auto exif = exifOfStream(own, path);
        own.seek(0);
        own.settle();
        return handOut(exif);
    });
}

CImageExifData* KxlExifLoadExternFile(const char* path) {
    return kxlExported([&] { return path ? handOut(loadBlockFile(path)) : nullptr; });
}

int KxlExifWriteExternFile(const char* path, const CImageExifData* exif) {
    return kxlExported([&] {
        if (!path || !exif) throw KxlError::badArgument;
        const std::vector<uint8_t> block = buildExifBlock(*exif, 0, 0, 0);
        // Checked before replacing, so that a block that couldn't be built doesn't overwrite the
        // old file.
        if (block.empty()) throw KxlError::failed;
        if (!isDone(replaceFile(path, asText(block)))) throw KxlError::write;
        return 1;
    });
}

int KxlExifPresent(const char* path) {
    return kxlExported([&] {
        if (!path || !photographFormatOf(path)) return 0;
        FileStream file(path);
        const int format = detectExifContainer(file);
        return int(format == jpegFormat ? bool(readSegments(file).exif()) : format == tiffFormat && tiffHasExif(file));
    });
}

CImageExifData* KxlExifJPGGetData(const char* path, int* hasThumbnail) {
    // Set before anything can fail, so that the caller gets a defined value even then.
    if (hasThumbnail) *hasThumbnail = 0;
    return kxlExported([&]() -> CImageExifData* {
        if (!path || !isJpegName(path)) return nullptr;
        FileStream file(path);
        const std::vector<uint8_t> block = exifBlock(file);
        if (hasThumbnail) *hasThumbnail = exifThumbnail(block).empty() ? 0 : 1;
        return handOut(parseExifBlock(block));
    });
}

int KxlExifJPGUpdateData(const char* path, const CImageExifData* exif, HIMAGE thumbnail, int anyExtension) {
    return kxlExported([&] {
        if (!path || (!anyExtension && !isJpegName(path))) throw KxlError::wrongFormat;
        // Taken before the file is read, so that a change in the meantime can be told from the
        // stamp.
        const auto whenRead = FileStamp::of(path);
        std::vector<uint8_t> block;
        // Without `exif` the block stays empty and is passed on as such. A block that came out
        // empty in spite of `exif` must fail, or it couldn't be told from that case.
        if (exif) {
            FileStream file(path);
            block = thumbnail ? buildExifBlock(*exif, 0, 0, thumbnail)
                              : buildExifBlock(*exif, 0, 0, previewOf(exifBlock(file)));
            if (block.empty()) throw KxlError::failed;
        }
        updateJpegExif(path, whenRead, block, ExifPlace::behindHeader);
        return 1;
    });
}

int KxlExifRemove(const char* path) {
    return kxlExported([&] {
        if (!path) return 0;
        const int format = containerOf(path);
        if (format == jpegFormat)
            removeJpegExif(path);
        else if (format == tiffFormat)
            removeTiffExif(path);
        // Tells that the container was recognised, not that it had any data to remove.
        return format ? 1 : 0;
    });
}

int KblHaveSamePicture(const char* path, const char* otherPath) {
    return kxlExported([&] {
        if (!path || !otherPath) return 0;
        FileStream one(path), other(otherPath);
        // Only what follows the leading segments is compared, so differences in those don't
        // matter: 5000 bytes with 1000 leading and 4600 with 600 both leave 4000 to compare.
        const uint64_t begin = readSegments(one).leadingEnd, otherBegin = readSegments(other).leadingEnd;
        if (one.size() - begin != other.size() - otherBegin) return 0;
        one.seek(begin);
        other.seek(otherBegin);
        while (one.position() < one.size()) {
            constexpr size_t room = 1 << 20;
            const std::vector<uint8_t> piece = one.readBlock(room);
            // An empty piece before the end means that nothing more could be read. It counts as a
            // difference; without this check the loop might never end.
            if (piece.empty() || piece != other.readBlock(room)) return 0;
        }
        return 1;
    });
}

int KblSupportsExifPreview(const char* path) {
    return kxlExported([&] {
        if (!path) return 0;
        FileStream file(path);
        return detectExifContainer(file) == jpegFormat ? 1 : 0;
    });
}

HIMAGE KblJPGReadExifPreview(const char* path) {
    return kxlExported([&]() -> HIMAGE {
        if (!path) return 0;
        FileStream file(path);
        const std::vector<uint8_t> block = exifBlock(file);
        // The thumbnail is a complete JPEG file of its own, so the ordinary reader can decode it
        // from memory.
        MemoryStream thumbnail(exifThumbnail(block));
        KblLoadRequest request;
        request.request = requestImage;
        findCodec(jpegFormat)->reader->read(thumbnail, request, Transfer(Transfer::load));
        return request.image.release();
    });
}

int KblJPGUpdateExifPreview(const char* path) {
    return kxlExported([&] {
        if (!path) return 0;
        renewJpegThumbnail(path);
        return 1;
    });
}

int KxlExifJPGMarkerPositionFix(const char* path) {
    return kxlExported([&] {
        if (!path) return 0;
        putExifFirst(path);
        return 1;
    });
}

HIMAGE KblLoadImageWithExif(HWND parent, const char* path, std::stop_token stop) {
    return kxlExported([&]() -> HIMAGE {
        constexpr uint32_t everything = 0xFFFF; // the image may be saved again
        OwnedImage image(KblLoadImageFromFile(path, 0, 0, everything, parent, nullptr, nullptr, stop));
        if (!image) return 0;
        const WriteLock writing(image.get());
        if (!writing) return 0;
        // JPEG and TIFF files carry their own Exif data. For the other formats the side file
        // decides, and if there is none, the image ends up without Exif data.
        if (writing->format.format != jpegFormat && writing->format.format != tiffFormat)
            writing->exif = loadSideExif(path);
        return image.release();
    });
}

int KblSaveImageWithExif(HWND parent, const char* path, HIMAGE image, const tagKxlFormatInfo* info) {
    tagKxlFormatInfo stored;
    if (!info) KxlGetFormatInfo(image, stored);
    if ((info ? info->format : stored.format) == 0) return 0;
    // Must be found out before saving, which changes the file and its times.
    const auto time = path ? timeAfterChange(path) : std::nullopt;
    const int isSaved = KblSaveImageToFile(path, image, info, parent, nullptr, nullptr);
    // The picture is saved by now, so a failure to set the times isn't reported.
    if (isSaved && time) (void)setFileTimes(path, *time);
    return isSaved;
}
