#include "imaging/metadata/saving_again.h"

#include "imaging/codecs/jpeg_coding.h"
#include "imaging/core/formats.h"
#include "imaging/core/image_store.h"
#include "imaging/core/loading.h"
#include "imaging/core/saving.h"
#include "imaging/metadata/exif_files.h"
#include "imaging/metadata/file_rewrite.h"
#include "imaging/metadata/jpeg_segments.h"
#include "platform/base/file.h"

namespace {
bool isQuarterTurned(const char* path, HIMAGE image) {
    tagKblFileInfo file{};
    if (!KBLGetInfoFile(path, &file)) return false;
    return (file.width > file.height) != (KBLWidth(image) > KBLHeight(image));
}

void writeLikeBefore(const char* path, HIMAGE image, const tagKxlFormatInfo& settings) {
    const bool isTurned = isQuarterTurned(path, image);
    rewriteFile(path, path, [&](ByteStream& from, ByteStream& to) {
        JpegCoding coding = readJpegCoding(from);
        if (isTurned) coding.exchange();
        writeJpeg(to, image, settings, coding, Transfer(Transfer::save));
        copyFilm(from, to);
    });
}
} // namespace

int KblSaveImageAgain(const char* path, HIMAGE image, const tagKxlFormatInfo* info) {
    return kxlExported([&] {
        if (!path || !info) throw KxlError::badArgument;
        const bool isJpeg = info->format == jpegFormat && fileExists(path) && KblGetFileFormat(path, 0) == jpegFormat;
        if (!isJpeg) return KblSaveImageWithExif(nullptr, path, image, info);
        writeLikeBefore(path, image, *info);
        noteSaved(image, *info);
        return 1;
    });
}
