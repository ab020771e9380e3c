/*
 * Saves an edited picture over its JPEG file with the coding that this file had, and brings an
 * image in memory up to date with the data of its file. KblSaveImageAgain() leaves other formats
 * to the ordinary saving; for JPEG files, writeLikeBefore() takes the coding and an appended film
 * from the old file while it writes the new one. KblTakeFileData() loads the file a second time
 * and lets takeData() merge it into the image page by page.
 */
#include "imaging/metadata/saving_again.h"

#include <algorithm>

#include "imaging/codecs/color_profile.h"
#include "imaging/codecs/jpeg_coding.h"
#include "imaging/core/exif_data.h"
#include "imaging/core/formats.h"
#include "imaging/core/image_store.h"
#include "imaging/core/loading.h"
#include "imaging/core/owned_image.h"
#include "imaging/core/pages.h"
#include "imaging/core/saving.h"
#include "imaging/core/special_data.h"
#include "imaging/metadata/exif_files.h"
#include "imaging/metadata/file_rewrite.h"
#include "imaging/metadata/jpeg_segments.h"
#include "imaging/metadata/trailer_blocks.h"
#include "platform/base/bytes.h"
#include "platform/base/file.h"

namespace {
// Compares landscape with portrait: a file of 4000 x 3000 and an image of 3000 x 4000 differ, so
// the result is true. A half turn isn't noticed, nor is any turn of a square picture. If the file
// can't be read, the picture counts as not turned.
bool isQuarterTurned(const char* path, HIMAGE image) {
    tagKblFileInfo file{};
    if (!KBLGetInfoFile(path, &file)) return false;
    return (file.width > file.height) != (KBLWidth(image) > KBLHeight(image));
}

std::vector<uint8_t> filmOf(ByteStream& jpeg) {
    MemoryStream behind;
    copyFilm(jpeg, behind);
    return behind.take();
}

void writeLikeBefore(const char* path, HIMAGE image, const tagKxlFormatInfo& settings, Film wanted) {
    // This and the next question read the file by its path, so they are answered before it is
    // rewritten.
    const bool keepsFilm = wanted == Film::stays && KblFilmFits(path, image);
    const bool isTurned = isQuarterTurned(path, image);
    rewriteFile(path, path, [&](ByteStream& from, ByteStream& to) {
        JpegCoding coding = readJpegCoding(from);
        // Rows and columns have changed places in the image, so the coding from the file has to
        // follow.
        if (isTurned) coding.exchange();
        std::vector<uint8_t> film = keepsFilm ? filmOf(from) : std::vector<uint8_t>();
        // Must happen before writeJpeg() is called, which is told whether something follows the
        // picture: nothing may be left after the blocks are dropped.
        dropPictureBlocks(film);
        writeJpeg(to, image, settings, coding, Transfer(Transfer::save), film.empty() ? Behind::nothing : Behind::film);
        to.write(film.data(), film.size());
    });
}

// Combines the special data of the file with the colour profile of the picture. A picture that came from another format
// was saved to this file along with its profile.
std::unique_ptr<SpecialDataSection> joined(const SpecialDataSection* file, const SpecialDataSection* picture) {
    if (!file && !picture) return nullptr;
    // Blocks of different formats can't share a section, so the file's data win and the profile of
    // the picture isn't added.
    if (file && picture && file->format != picture->format) return file->copy();
    auto result = std::make_unique<SpecialDataSection>(file ? file->format : picture->format);
    // The picture contributes its profiles and the file everything else. A profile in the file is
    // therefore left out, even if the picture has none.
    for (const SpecialDataSection* section : {picture, file}) {
        if (!section) continue;
        for (const tagSpecialDataBlock& block : section->all())
            if (isProfile(*section, block) == (section == picture))
                result->add(block.tag, {static_cast<const uint8_t*>(block.data), block.data ? block.size : 0});
    }
    return result;
}

void takeData(HIMAGE file, HIMAGE picture) {
    const ReadLock from(file);
    const WriteLock to(picture);
    if (!from || !to) throw KxlError::failed;
    // Keeps the old data alive after the next line has replaced them, since their resolutions are
    // still needed.
    const std::shared_ptr<const CImageExifData> before = to->exif;
    to->exif = from->exif ? std::make_shared<CImageExifData>(*from->exif) : nullptr;
    if (to->exif) to->exif->standUpright();
    // The picture may have been rotated since it was loaded.
    if (before && to->exif) to->exif->takeResolutions(*before);
    to->specialData = joined(from->specialData.get(), to->specialData.get());
}
} // namespace

int KblTakeFileData(const char* path, HIMAGE image) {
    return kxlExported([&] {
        if (!path) throw KxlError::badArgument;
        // JPEG files are loaded at the smallest size, since only their other data are needed.
        const OwnedImage file(KblSupportsExifPreview(path) ? KblLoadImageAtLeast(path, 1, 1)
                                                           : KblLoadImageWithExif(nullptr, path));
        if (!file) return 0;
        // Pages are numbered from 1, and those that just one side has are left alone: with three
        // pages in the file and one in the image, only page 1 is updated.
        for (int page = std::min(KblGetPageCount(file.get()), KblGetPageCount(image)); page > 0; --page)
            takeData(KblGetPage(file.get(), page), KblGetPage(image, page));
        return 1;
    });
}

int KblHasFilm(const char* path) {
    return kxlExported([&] {
        if (!path || !KblSupportsExifPreview(path)) return 0;
        FileStream file(path);
        // Other things than films can be appended too, so it isn't enough that there are some
        // bytes.
        return int(asText(filmOf(file)).find("ftyp") != std::string_view::npos); // begins an MP4 file
    });
}

// With a file of 4000 x 3000, images of 4000 x 3000 and 3000 x 4000 fit, but one of 3000 x 3000
// doesn't. A file that can't be read fits nothing.
int KblFilmFits(const char* path, HIMAGE image) {
    tagKblFileInfo file{};
    if (!KBLGetInfoFile(path, &file)) return 0;
    const int width = KBLWidth(image), height = KBLHeight(image);
    return (width == file.width && height == file.height) || (width == file.height && height == file.width);
}

int KblSaveImageAgain(const char* path, HIMAGE image, const tagKxlFormatInfo* info, Film film) {
    return kxlExported([&] {
        if (!path || !info) throw KxlError::badArgument;
        // The file to be replaced may have another format than its extension says.
        if (info->format != jpegFormat || !KblSupportsExifPreview(path))
            return KblSaveImageWithExif(nullptr, path, image, info);
        writeLikeBefore(path, image, *info, film);
        // Not reached if writing throws, so an image isn't noted as saved when it wasn't.
        noteSaved(image, *info);
        return 1;
    });
}
