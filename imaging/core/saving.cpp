/*
 * Saves images to files and streams. The exported functions first turn their arguments into a
 * tagKxlFormatInfo, either from plain numbers with settingsOf() or from the caller's or the
 * image's own settings with settledInfo(). completed() then replaces unusable values, and
 * writeImage() passes the result to the codec of the format. Files are written through a
 * ReplaceFile that is committed as the last step, so an error on the way leaves it uncommitted.
 * saveToStream() is a separate path for BMP and BMI that can add the mask.
 */
#include "imaging/core/saving.h"

#include <algorithm>

#include "imaging/core/codec.h"
#include "imaging/core/formats.h"
#include "imaging/core/image_info.h"
#include "imaging/core/palettes.h"
#include "imaging/core/refusals.h"
#include "platform/base/path.h"
#include "platform/base/replace_file.h"

namespace {
// The suite's own format preserves transparent colours. In streams, the mask follows the image.
enum class Mask { lost, follows };

void writeRows(const RowCodec& codec, ByteStream& to, HIMAGE image, const tagKxlFormatInfo& settings, int index,
               const Transfer& transfer, Mask mask, std::string fileName = {}) {
    // The lock is held until the codec has written the last row.
    ReadLock reading(image);
    if (!reading) throw KxlError::badArgument;
    // Transparency is kept in BMI alone. If the image has an alpha image that won't follow, the
    // pixels are made opaque instead, since the entries in the header would describe just a part
    // of the transparency.
    const bool transparent = settings.format == bmiFormat && (mask == Mask::follows || !reading->alphaImage);
    const Pixels pixels = transparent ? pixelsForWriting(reading) : opaquePixels(reading);
    KblCodecHeader header;
    header.width = pixels->width;
    header.height = pixels->height;
    // Depth and size come from the pixels to be written, which needn't have the depth of the
    // image.
    header.bpp = header.rowDepth = pixels->bitsPerPixel;
    header.imageSize = pixels->byteCount();
    header.options = settings.options;
    header.quality = int(settings.quality);
    header.imageIndex = index;
    header.fileName = std::move(fileName);
    header.rotateAngle = reading->rotateAngle;
    header.exif = reading->exif;
    header.animExt = reading->animInfo;
    if (transparent)
        header.transparency.assign(reading->transparency.begin(),
                                   reading->transparency.begin() + reading->transparencyCount);
    std::copy(pixels->colors.begin(), pixels->colors.end(), header.palette.begin());
    // The palette entry nearest to white; for a palette of black and white it is 1. Without a
    // palette, the header keeps its default.
    if (!pixels->colors.empty()) header.fillIndex = int(nearestColor(pixels->colors, {255, 255, 255, 0}));
    codec.writeRows(to, header, RowSource(*pixels, transfer));
}

bool isTiffCompression(int option) {
    using Info = tagKxlFormatInfo;
    // The option must equal one of these values; combinations with other bits don't count.
    constexpr int compressions[] = {Info::plain, Info::packBits, Info::lzw, Info::group4, Info::jpeg, Info::deflate};
    return std::ranges::count(compressions, option) > 0;
}

tagKxlFormatInfo completed(tagKxlFormatInfo settings) {
    // Written as a negation so that NaN gets the default too. A quality of 0 also selects it.
    if (!(settings.quality > 0 && settings.quality <= 100)) settings.quality = KblGetDefaultJpegQuality();
    const bool tiff = settings.format == tiffFormat || settings.format == 33;
    // Unknown values mean uncompressed here. settingsOf() has already chosen LZW for them, so this
    // concerns settings passed as a tagKxlFormatInfo.
    if (tiff && !isTiffCompression(settings.options)) settings.options = tagKxlFormatInfo::plain;
    // The flag is translated to the option bit 0x80 for GIF. For PNG, settingsOf() goes the other
    // way, from the bit to the flag.
    if (settings.format == gifFormat && settings.flags & tagKxlFormatInfo::interlaced) settings.options |= 0x80;
    return settings;
}

void writeImage(ByteStream& to, HIMAGE image, const tagKxlFormatInfo& settings, const Transfer& transfer,
                std::string fileName = {}) {
    ReadLock reading(image);
    if (!reading) throw KxlError::badArgument;
    const FormatCodec* codec = findCodec(settings.format);
    // A codec's own writer takes precedence over writing by rows.
    if (codec && codec->writer)
        codec->writer->write(to, image, settings, transfer);
    else if (codec && codec->rows)
        writeRows(*codec->rows, to, image, settings, 0, transfer, Mask::lost, std::move(fileName));
    else
        throw KxlError::unsupported;
    to.settle();
}

void saveFile(Result<ReplaceFile> target, const std::string& path, HIMAGE image, const tagKxlFormatInfo& settings,
              const Transfer& transfer) {
    // Stores the system's reason before the library's general error is thrown.
    if (!target) throwRefused(KxlError::cannotOpen, target.error());
    FileStream stream(target->readableFile());
    // The settings are completed here, so callers pass them as they are. The codec gets the file
    // name without its folder.
    writeImage(stream, image, completed(settings), transfer, path::fileName(path));
    const FileAccess access(FileAccess::write);
    // Reached only if writeImage() hasn't thrown. isDone() keeps the reason if the commit fails.
    if (!isDone(target->commit())) throw KxlError::write;
}

// Converts the two numbers of KBLSaveImage().
tagKxlFormatInfo settingsOf(int format, int options, int quality) {
    tagKxlFormatInfo settings{.format = format, .options = options, .quality = double(quality)};
    if (format == jpegFormat && options == 1) settings.colorMode = tagKxlFormatInfo::greyFromWhite;
    if (format == pngFormat && options & 0x80) settings.flags = tagKxlFormatInfo::interlaced;
    if (format == tiffFormat) {
        // The mask leaves out 0x40, which selects CMYK below, so that the bit doesn't spoil the
        // comparison with the known compressions.
        const int compression = options & 0xF03F;
        // The default, since it is lossless.
        settings.options = isTiffCompression(compression) ? compression : settings.lzw;
        if (options & 0x40) settings.colorMode = tagKxlFormatInfo::cmyk;
    }
    return settings;
}

// Returns the caller's settings or those that the image has kept from its file. The format is 0 if there are none.
tagKxlFormatInfo settledInfo(HIMAGE image, const tagKxlFormatInfo* info) {
    ReadLock reading(image);
    if (!reading) throw KxlError::badArgument;
    // Even with preferStored, the caller's settings apply if the image has no format of its own.
    // With a null `info`, a format of 0 can be returned, which callers have to check.
    const bool stored = !info || (info->flags & tagKxlFormatInfo::preferStored && reading->format.format != 0);
    return stored ? reading->format : *info;
}

// Only BMP and BMI can be saved to streams. In BMI, the mask is written behind the image.
void saveToStream(ByteStream& to, HIMAGE image, int format) {
    const FormatCodec* codec = format == bmpFormat || format == bmiFormat ? findCodec(format) : nullptr;
    if (!codec || !codec->rows) throw KxlError::unsupported;
    const Transfer transfer(Transfer::save);
    writeRows(*codec->rows, to, image, settingsOf(format, 0, 0), 0, transfer, Mask::follows);
    ReadLock reading(image);
    // The mask is written directly behind the image by the same codec, with the image index 1
    // instead of 0.
    if (format == bmiFormat && reading && reading->alphaImage)
        writeRows(*codec->rows, to, reading->alphaImage.get(), settingsOf(format, 0, 0), 1, transfer, Mask::follows);
    to.settle();
}
} // namespace

void noteSaved(HIMAGE image, tagKxlFormatInfo settings) {
    constexpr uint32_t notOfTheFile =
        tagKxlFormatInfo::preferStored | tagKxlFormatInfo::samePicture | tagKxlFormatInfo::incomplete;
    // Changes a copy, so the caller's settings keep these flags.
    settings.flags &= ~notOfTheFile;
    KxlSetFormatInfo(image, settings);
}

void writeImage(ByteStream& to, HIMAGE image, const tagKxlFormatInfo& settings) {
    writeImage(to, image, completed(settings), Transfer(Transfer::save));
}

int KBLSaveImage(HIMAGE image, const char* path, int format, int options, int quality, KblYield yield) {
    return kxlExported([&] {
        if (!path || !image) return 0;
        // Unlike KblSaveImageToFile(), this doesn't record the settings in the image.
        saveFile(ReplaceFile::open(path), path, image, settingsOf(format, options, quality),
                 Transfer(Transfer::save, {.yield = yield}));
        return 1;
    });
}

int KBLSaveImageOleStream(HIMAGE image, IStream* stream, int format) {
    return kxlExported([&] {
        ComponentStream to(stream);
        saveToStream(to, image, format);
        return 1;
    });
}

int KBLSaveImageStreamCB(HIMAGE image, tagSTREAMCB* stream, int format) {
    return kxlExported([&] {
        CallbackStream to(stream);
        saveToStream(to, image, format);
        return 1;
    });
}

int KblSaveImageToFile(const char* path, HIMAGE image, const tagKxlFormatInfo* info, HWND, KblProgress progress,
                       void* user) {
    return kxlExported([&] {
        if (!path) throw KxlError::badArgument;
        const tagKxlFormatInfo settings = settledInfo(image, info);
        // Checked before the target is opened, so that nothing is created or replaced when the
        // format is unknown.
        if (settings.format == 0) return 0;
        saveFile(ReplaceFile::open(path), path, image, settings,
                 Transfer(Transfer::save, {.progress = progress, .user = user}));
        // Not reached if saving fails, as saveFile() throws. The settings are recorded as they
        // were before completed(), so a quality of 0 stays 0 and takes the default anew at the
        // next saving.
        noteSaved(image, settings);
        return 1;
    });
}

int KxlSaveImageAs(const std::string& path, HIMAGE image, const tagKxlFormatInfo& info, Existing existing) {
    return kxlExported([&] {
        // `info` is never null here, so the image's own settings are used only with preferStored.
        const tagKxlFormatInfo settings = settledInfo(image, &info);
        if (settings.format == 0) return 0;
        saveFile(existing == Existing::keep ? ReplaceFile::open(path, existing) : ReplaceFile::openInPlaceOf(path),
                 path, image, settings, Transfer(Transfer::save));
        noteSaved(image, settings);
        return 1;
    });
}

int KblSaveImageToStream(tagSTREAMCB* stream, HIMAGE image, const tagKxlFormatInfo* info, HWND, KblProgress progress,
                         void* user) {
    return kxlExported([&] {
        CallbackStream to(stream);
        // Completed here, because the overload of writeImage() that takes a Transfer doesn't do
        // it.
        const tagKxlFormatInfo settings = completed(settledInfo(image, info));
        const FormatCodec* codec = findCodec(settings.format);
        // Requires a codec with its own writer. Formats that are written by rows alone are
        // refused, although writeImage() could handle them.
        if (!codec || !codec->writer) throw KxlError::badArgument;
        writeImage(to, image, settings, Transfer(Transfer::save, {.progress = progress, .user = user}));
        return 1;
    });
}
