/*
 * Turns the bytes of a file or stream into an image. Stream readers fill a KblLoadRequest in one
 * call, driven by loadWhole(), loadAsItIs() and readJpeg(); row codecs first fill a header and
 * then deliver rows, driven by loadByRows(). Loads of named files try the reader of the expected
 * format first and go by the content if that yields no image. Errors travel as KxlError
 * exceptions, which errorOf() turns into values where another attempt may follow. The attempts
 * share one ByteStream, so its position has to be reset between them.
 */
#include "imaging/core/loading.h"

#include <algorithm>

#include "imaging/core/codec.h"
#include "imaging/core/formats.h"
#include "imaging/core/image_info.h"
#include "imaging/core/images.h"
#include "imaging/core/true_color.h"

namespace {
// Returns the reader for whole images, or null if the format has none.
const StreamReader* readerOf(int format) {
    const FormatCodec* codec = findCodec(format);
    return codec ? codec->reader : nullptr;
}

// The size of the target decides how much is copied, so header.palette must hold at least as many
// entries as pixels.colors. For pixels without a palette nothing is copied.
void copyPalette(const KblCodecHeader& header, PixelMemory& pixels) {
    std::copy_n(header.palette.begin(), pixels.colors.size(), pixels.colors.begin());
}

// Reads the rows. The header must have been filled by readInfo().
OwnedImage readRows(const RowCodec& codec, ByteStream& stream, KblCodecHeader& header, const Transfer& transfer) {
    Pixels pixels = pixelsFor(stream, header.width, header.height, header.bpp);
    // The sink is created on pixels that already have their palette. Codecs that set latePalette
    // get it copied again after the rows, because the header's palette may have changed until
    // then.
    copyPalette(header, *pixels);
    RowSink rows(*pixels, transfer);
    // readInfo() has moved the stream, and the row codec expects to start at the beginning of the
    // picture.
    stream.seek(0);
    codec.readRows(stream, header, rows);
    if (header.latePalette) copyPalette(header, *pixels);
    // Pixels deeper than 24 bits are converted to true colour here; smaller depths are kept with
    // their palette.
    OwnedImage image = createImage(pixels->bitsPerPixel > 24 ? trueColor(*pixels) : pixels);
    WriteLock writing(image.get());
    writing->rotateAngle = header.rotateAngle;
    writing->animInfo = header.animExt;
    // The header and the image have arrays of their own sizes. The smaller size limits the count,
    // so that the copy stays within both and transparencyCount matches the entries that were
    // copied.
    writing->transparencyCount = int(std::min(header.transparency.size(), writing->transparency.size()));
    std::copy_n(header.transparency.begin(), writing->transparencyCount, writing->transparency.begin());
    return image;
}

// For formats that don't store whether a picture is grey.
int colorModeOf(const PixelMemory& pixels) {
    const auto isGrey = [](const RGBQUAD& color) {
        return color.rgbRed == color.rgbGreen && color.rgbGreen == color.rgbBlue;
    };
    // Pixels above 8 bits count as rgb even if they all happen to be grey, since only the palette
    // is examined. A palette is grey if red, green and blue are equal in each entry, whether or
    // not a pixel uses it.
    if (pixels.bitsPerPixel > 8) return tagKxlFormatInfo::rgb;
    return std::ranges::all_of(pixels.colors, isGrey) ? tagKxlFormatInfo::grey : tagKxlFormatInfo::palette;
}

// Stores the file data that the reader has returned in the image.
void keepFileData(const ByteStream& file, KblLoadRequest& request, int format) {
    // Must come before the format record is written below, because that copies formatFlags. A
    // stream that failed midway can still have given an image, which is then marked as incomplete.
    if (file.hasFailed()) request.formatFlags |= tagKxlFormatInfo::incomplete;
    WriteLock writing(request.image.get());
    // Reached if the reader has returned without an image. loadWhole() and loadAsItIs() test for
    // that beforehand and return an empty image; for the JPEG functions this exception is the
    // signal.
    if (!writing) throw KxlError::failed;
    if (request.wants(requestFormat)) {
        // A colour mode of 0 means that the reader didn't report one, so it is derived from the
        // palette.
        writing->format = {.format = format,
                           .options = request.options,
                           .quality = request.quality,
                           .colorMode = request.colorMode ? request.colorMode : colorModeOf(*writing->pixels),
                           .flags = request.formatFlags};
    }
    if (request.wants(requestInfo)) writing->resolution = request.resolution;
    // The Exif data are moved, so the request no longer has them afterwards.
    if (request.wants(requestExif) && request.exif) writing->exif = std::move(request.exif);
}

// Previews don't need further pages and frames, which would cost time and memory.
enum class Pictures { all, first, firstForPreview };

// The format must have a reader, since the result of readerOf() is used without a test; the
// callers check that. Returns an empty image if the reader finishes without one.
OwnedImage loadWhole(ByteStream& stream, int format, const Transfer& transfer, Pictures pictures = Pictures::all) {
    constexpr int icon = 60; // its reader selects the best picture of the file
    KblLoadRequest request;
    request.request = requestAll;
    // Drops the request for further pages and asks for a single picture instead. Icons keep the
    // full request, because their reader has to see the pictures to choose among them.
    if (pictures != Pictures::all && format != icon) request.request = (requestAll & ~requestPages) | requestIndex;
    if (pictures == Pictures::firstForPreview) request.request |= requestPalette;
    readerOf(format)->read(stream, request, transfer);
    if (!request.image) return {};
    // Sets the mode explicitly, so that keepFileData() doesn't examine the palette: a GIF with a
    // grey palette is still recorded as a palette picture here.
    if (format == gifFormat) {
        request.options = 4;
        request.colorMode = tagKxlFormatInfo::palette;
        request.formatFlags |= tagKxlFormatInfo::animated;
    }
    // Like the GIF flags, this has to be set before keepFileData() copies formatFlags into the
    // image.
    if (request.count > 1) request.formatFlags |= tagKxlFormatInfo::severalFrames;
    keepFileData(stream, request, format);
    return std::move(request.image);
}

// The order matters: readInfo() fills the header, choose() may then adjust it with `parent` for a
// dialog, and readRows() takes the size and depth of the pixels from the result.
OwnedImage loadByRows(HWND parent, const RowCodec& codec, ByteStream& stream, const Transfer& transfer) {
    KblCodecHeader header;
    // Set before readInfo(), which gets the header with this value.
    header.pcdResolution = KblCodecHeader::allPcdSizes;
    codec.readInfo(stream, header);
    codec.choose(parent, header);
    // The last point at which the load can end before memory for the pixels is allocated and
    // decoding starts.
    transfer.check();
    return readRows(codec, stream, header, transfer);
}

// Detects the format by the content, even if the extension belongs to another one.
OwnedImage loadByContent(ByteStream& stream, const NamedFile& file, const Transfer& transfer) {
    const int format = formatOfContent(stream, file.format, file.isInside), named = file.format;
    // A file at offset 0 whose extension belongs to no format is rejected, whatever it contains.
    // For a picture inside another file the extension says nothing about it, so the content alone
    // is enough.
    const FormatCodec* codec = named || file.isInside ? findCodec(format) : nullptr;
    if (!codec) throw KxlError::wrongFormat;
    OwnedImage image;
    // If the content has the named format, loadOpened() has already tried its reader in vain. Only
    // the row codec is left then, and without one the result is empty.
    if (codec->reader && format != named)
        image = loadWhole(stream, format, transfer);
    else if (codec->rows)
        image = loadByRows(file.parent, *codec->rows, stream, transfer);
    if (image) { // the format for saving the image again
        const WriteLock writing(image.get());
        // Replaces the whole record, including what keepFileData() has stored for a reader:
        // members not listed here get their defaults.
        writing->format = {.format = format, .colorMode = colorModeOf(*writing->pixels)};
    }
    return image;
}

// Whether to stop instead of trying another reader: that one would find the same damage, or fewer data after a failed
// read.
bool endsLoading(KxlError error, const ByteStream& stream) {
    return error == KxlError::damaged || error == KxlError::stopped || stream.hasFailed();
}

// Tries the reader of the extension first, then goes by the content. A PNG file named a.jpg takes
// the second way once the JPEG reader has rejected it without reporting damage.
OwnedImage loadOpened(ByteStream& stream, const NamedFile& file, const Transfer& transfer,
                      Pictures pictures = Pictures::all) {
    if (readerOf(file.format)) {
        OwnedImage image;
        stream.seek(0);
        // If the reader throws, `image` stays empty and the error is kept for the decision below.
        const KxlError error = errorOf([&] { image = loadWhole(stream, file.format, transfer, pictures); });
        if (image) return image;
        if (endsLoading(error, stream)) throw error;
    }
    return loadByContent(stream, file, transfer);
}

// Files in the suite's own format can contain the mask of the image as a second picture.
OwnedImage readMask(const RowCodec& codec, ByteStream& stream, const Transfer& transfer) {
    KblCodecHeader header;
    // Counted from 0, so 1 selects the second picture.
    header.imageIndex = 1;
    stream.seek(0);
    codec.readInfo(stream, header);
    // The count is known only after readInfo(). Other counts than 2 mean that there is no mask,
    // which isn't an error.
    return header.imageCount == 2 ? readRows(codec, stream, header, transfer) : OwnedImage();
}

// Leaves the stream directly behind the picture, because the caller may have stored other data
// there. Row codecs get no parent window for dialogs.
OwnedImage loadFromStream(ByteStream& stream, const Transfer& transfer) {
    const int format = formatOfStream(stream);
    const FormatCodec* codec = findCodec(format);
    if (!codec || (!codec->reader && !codec->rows)) throw KxlError::wrongFormat;
    OwnedImage image =
        codec->reader ? loadWhole(stream, format, transfer) : loadByRows(nullptr, *codec->rows, stream, transfer);
    // Taken before the search for a mask, which goes back to the beginning of the stream.
    uint64_t end = stream.position();
    if (!codec->reader) {
        OwnedImage mask;
        // The mask is optional: an error while reading it is dropped, and the picture is returned
        // without it.
        errorOf([&] { mask = readMask(*codec->rows, stream, transfer); });
        if (mask) {
            // The end moves behind the mask even if its depth is unsuitable and it is discarded
            // below, since it still belongs to the stored picture.
            end = stream.position();
            const int depth = ReadLock(mask.get()).pixels().bitsPerPixel;
            if (depth == 1 || depth == 8) WriteLock(image.get())->alphaImage = std::move(mask);
        }
    }
    // Must be the last steps, as the attempt to read a mask can have left the position anywhere.
    stream.seek(end);
    stream.settle();
    return image;
}

// Returns the format that the reader detects in the stream, or 0 if it rejects the data.
int probe(ByteStream& stream, const StreamReader* reader) {
    // Asks for nothing but the format, and rewinds before and after, so that the next probe or the
    // real load starts at the beginning. A null reader counts as a rejection.
    KblLoadRequest request;
    request.request = requestFormat;
    stream.seek(0);
    const KxlError error =
        reader ? errorOf([&] { reader->read(stream, request, Transfer(Transfer::load)); }) : KxlError::unsupported;
    stream.seek(0);
    return error == KxlError::none ? request.format : 0;
}

// With a format, only its own reader is asked. With 0, the readers are tried in the order of the
// table and the first one that accepts the data wins; formats that have just a row codec are
// skipped.
int ProbeStreamFormat(int format, ByteStream& stream) {
    if (format != 0) return probe(stream, readerOf(format));
    for (const FormatCodec& codec : formatTable())
        if (const int found = codec.reader ? probe(stream, codec.reader) : 0) return found;
    return 0;
}

// The format of the content, since the file may have the extension of another one.
int settledFormat(int named, ByteStream& stream) {
    // Three steps: the probe, then the content if a format was named, and finally the name itself.
    // With 0 and no accepting reader the result is 0.
    if (const int found = ProbeStreamFormat(named, stream)) return found;
    const int held = named ? formatOfContent(stream, named) : 0;
    return held ? held : named;
}

OwnedImage loadAsItIs(ByteStream& stream, int format, uint32_t flags, const Transfer& transfer) {
    format = settledFormat(format, stream);
    const StreamReader* reader = readerOf(format);
    // Formats with only a row codec end here; readWithTransparency() then falls back to
    // loadOpened(), which can read them.
    if (!reader) throw KxlError::wrongFormat;
    KblLoadRequest request;
    // These three are added to the caller's flags, so even flags of 0 give an image with its
    // format record and transparency.
    request.request = flags | requestFormat | requestImage | requestTransparency;
    reader->read(stream, request, transfer);
    if (!request.image) return {};
    keepFileData(stream, request, format);
    return std::move(request.image);
}
} // namespace

OwnedImage readImage(ByteStream& from, int format) {
    const Transfer transfer(Transfer::load);
    // loadAsItIs() may still settle on another format if the content differs. Row codecs are used
    // directly, without such a check.
    if (readerOf(format)) return loadAsItIs(from, format, requestAll, transfer);
    const FormatCodec* codec = findCodec(format);
    if (!codec || !codec->rows) throw KxlError::unsupported;
    return loadByRows(nullptr, *codec->rows, from, transfer);
}

// Returns the whole request instead of the image, because keepFileData() needs its other members
// too. The width and height are the lower limit for the reduced size.
static KblLoadRequest readJpeg(ByteStream& from, uint32_t bits, SIZE atLeast, const Transfer& transfer) {
    KblLoadRequest request;
    request.request = bits | requestImage | requestPreview;
    request.width = atLeast.cx;
    request.height = atLeast.cy;
    readerOf(jpegFormat)->read(from, request, transfer);
    return request;
}

// Requests only the format besides the pixels, so keepFileData() stores neither resolution nor
// Exif data.
OwnedImage readJpegPreview(ByteStream& from, SIZE atLeast, const Transfer& transfer) {
    KblLoadRequest request = readJpeg(from, requestFormat, atLeast, transfer);
    keepFileData(from, request, jpegFormat);
    return std::move(request.image);
}

// If the reader gives no image, keepFileData() throws, so the result is never empty.
OwnedImage readJpegAtLeast(ByteStream& from, SIZE atLeast, const Transfer& transfer) {
    constexpr uint32_t all = requestFormat | requestInfo | requestExif | requestMarkers | requestDecoded;
    KblLoadRequest request = readJpeg(from, all, atLeast, transfer);
    keepFileData(from, request, jpegFormat);
    return std::move(request.image);
}

OwnedImage readFirstPicture(ByteStream& from, SIZE atLeast) {
    const Transfer transfer(Transfer::load);
    const int format = ProbeStreamFormat(0, from);
    // Old drawings contain pictures in the suite's own format.
    if (format == 0 && formatOfStream(from) == bmiFormat) return loadFromStream(from, transfer);
    // Both sides have to be positive; with 0 x 0 a JPEG goes the general way below, in full size.
    if (format == jpegFormat && atLeast.cx > 0 && atLeast.cy > 0) return readJpegAtLeast(from, atLeast, transfer);
    return loadAsItIs(from, format, (requestAll & ~requestPages) | requestIndex, transfer);
}

// For files with the extension of JPEG files. Returns an empty image if the content has another format; throws if it is
// damaged, so that it isn't read twice.
template <typename Read>
static OwnedImage readIfJpeg(ByteStream& from, const NamedFile& file, Read read) {
    if (file.format != jpegFormat) return {};
    OwnedImage image;
    from.seek(0);
    const KxlError error = errorOf([&] { image = read(); });
    // Other errors only mean that this attempt has failed, and the empty image makes the callers
    // go on with loadOpened().
    if (error == KxlError::damaged || error == KxlError::stopped) throw error;
    return image;
}

OwnedImage readForPreview(ByteStream& from, const NamedFile& file, SIZE atLeast, const Transfer& transfer) {
    OwnedImage image = readIfJpeg(from, file, [&] { return readJpegPreview(from, atLeast, transfer); });
    return image ? std::move(image) : loadOpened(from, file, transfer, Pictures::firstForPreview);
}

OwnedImage readAtLeast(ByteStream& from, const NamedFile& file, SIZE atLeast, const Transfer& transfer) {
    OwnedImage image;
    // Without a valid minimum there is nothing to reduce to, so JPEG files are then loaded whole
    // as well.
    if (atLeast.cx > 0 && atLeast.cy > 0)
        image = readIfJpeg(from, file, [&] { return readJpegAtLeast(from, atLeast, transfer); });
    return image ? std::move(image) : loadOpened(from, file, transfer, Pictures::first);
}

// The fallback lays transparent pictures over white and doesn't use `bits`, so the caller may get
// less than it asked for, but still a picture.
OwnedImage readWithTransparency(ByteStream& from, const NamedFile& file, int format, uint32_t bits,
                                const Transfer& transfer) {
    OwnedImage image;
    const KxlError error = errorOf([&] { image = loadAsItIs(from, format, bits, transfer); });
    if (image) return image;
    if (endsLoading(error, from)) throw error;
    return loadOpened(from, file, transfer);
}

HIMAGE KBLLoadImage(HWND parent, const char* path, KblYield yield) {
    return KBLLoadImageOffset(parent, path, 0, yield);
}

HIMAGE KBLLoadImageOffset(HWND parent, const char* path, int64_t offset, KblYield yield) {
    return kxlExported([&]() -> HIMAGE {
        if (!path) return 0;
        FileStream file(path, uint64_t(offset));
        // An offset other than 0 marks the picture as embedded, which lets loadByContent() accept
        // it under any extension.
        const NamedFile named{formatOfExtension(path), offset != 0, parent};
        // release() passes the ownership to the caller.
        return loadOpened(file, named, Transfer(Transfer::load, {.yield = yield})).release();
    });
}

HIMAGE KblLoadImageAtLeast(const char* path, int width, int height, std::stop_token stop) {
    return kxlExported([&]() -> HIMAGE {
        if (!path) return 0;
        FileStream file(path);
        return readAtLeast(file, {formatOfExtension(path)}, {width, height}, Transfer(Transfer::load, {.stop = stop}))
            .release();
    });
}

// The window isn't used, so row codecs show their dialogs without a parent.
HIMAGE KBLLoadImageOleStream(HWND, IStream* stream, KblYield yield) {
    return kxlExported([&] {
        ComponentStream bytes(stream);
        return loadFromStream(bytes, Transfer(Transfer::load, {.yield = yield})).release();
    });
}

HIMAGE KBLLoadImageStreamCB(tagSTREAMCB* stream, KblYield yield) {
    return kxlExported([&] {
        CallbackStream bytes(stream);
        return loadFromStream(bytes, Transfer(Transfer::load, {.yield = yield})).release();
    });
}

HIMAGE KblLoadImageFromFile(const char* path, int64_t offset, int format, uint32_t flags, HWND parent,
                            KblProgress progress, void* user, std::stop_token stop) {
    return kxlExported([&]() -> HIMAGE {
        if (!path) throw KxlError::badArgument;
        const Transfer transfer(Transfer::load, {.progress = progress, .user = user, .stop = stop});
        const NamedFile named{formatOfExtension(path), offset != 0, parent};
        // At an offset the extension describes the surrounding file, so the format stays 0 and is
        // probed.
        if (format == 0 && offset == 0) format = named.format;
        FileStream file(path, uint64_t(offset));
        return readWithTransparency(file, named, format, flags, transfer).release();
    });
}

HIMAGE KblLoadImageFromStream(tagSTREAMCB* stream, int format, uint32_t flags, HWND, KblProgress progress, void* user) {
    return kxlExported([&] {
        CallbackStream bytes(stream);
        OwnedImage image =
            loadAsItIs(bytes, format, flags, Transfer(Transfer::load, {.progress = progress, .user = user}));
        // Done only after a successful load, while `bytes` still exists, so that the caller can
        // read on behind the picture.
        bytes.settle();
        return image.release();
    });
}

int KblGetFileFormat(const char* path, int64_t offset) {
    return kxlExported([&] {
        if (!path) return 0;
        FileStream stream(path, uint64_t(offset));
        return settledFormat(offset == 0 ? formatOfExtension(path) : 0, stream);
    });
}

int KBLBreakLoad() { return Transfer::stopAll() ? 1 : 0; }

// Any value but 0 locks. While locked, KBLBreakLoad() returns 0 and running loads go on.
int KBLLockBreakLoad(int locked) {
    Transfer::lockStops(locked != 0);
    return 1;
}
