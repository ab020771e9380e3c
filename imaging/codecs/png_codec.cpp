// PNG files with transparency: stored as entries of the image if a colour or palette index is transparent, otherwise as
// an 8-bit alpha image.
#include <algorithm>
#include <cmath>
#include <cstring>

#include <zlib.h>

#include "KXL5Res_formats_ids.h"
#include "imaging/codecs/codecs.h"
#include "imaging/codecs/color_profile.h"
#include "imaging/codecs/foreign_texts.h"
#include "imaging/codecs/png_library.h"
#include "imaging/codecs/png_rows.h"
#include "imaging/core/exif_data.h"
#include "imaging/core/formats.h"
#include "imaging/core/masks.h"
#include "imaging/core/palettes.h"
#include "imaging/core/special_data.h"
#include "imaging/core/texts.h"
#include "imaging/core/true_color.h"

using namespace KXL5Res_ids;

namespace {
// Chunks that are preserved unchanged when a file is saved: colour information, texts and Exif data.
constexpr png_byte keptChunks[] = "gAMA\0cHRM\0sRGB\0tEXt\0zTXt\0iTXt\0eXIf";
// These aren't needed, and the memory that the PNG library allocates for them depends on numbers in the file.
constexpr png_byte skippedChunks[] = "sPLT\0pCAL\0sCAL\0hIST";

// Reads four bytes with the highest first, the order PNG uses both for chunk names and for
// numbers, so checkLengths also gets chunk lengths with it: the bytes 0, 0, 1, 0 give 256. The
// step through uint8_t keeps a signed char from spreading its sign bit over the other bytes.
template <typename Char>
constexpr uint32_t tagOf(const Char* name) {
    return uint32_t(uint8_t(name[0]) << 24 | uint8_t(name[1]) << 16 | uint8_t(name[2]) << 8 | uint8_t(name[3]));
}
// PNG requires these chunks to stand before the palette. writeKeptChunks decides with this test in
// which of its two calls a chunk is written.
constexpr bool aboutColors(uint32_t tag) {
    return tag == tagOf("gAMA") || tag == tagOf("cHRM") || tag == tagOf("sRGB");
}

// Checks the length of each chunk, since the library allocates memory for a whole chunk before it reads its data.
void checkLengths(ByteStream& from) {
    // Starts behind the signature of 8 bytes and goes from chunk to chunk without reading their
    // data. A chunk may end exactly at the end of the file, but one that reaches beyond it, or a
    // rest of fewer than 8 bytes, counts as damage.
    const uint64_t end = from.size();
    for (uint64_t at = 8; at < end;) {
        png_byte head[8];
        from.seek(at);
        if (from.read(head, sizeof head) != sizeof head) throw KxlError::damaged;
        // The walk ends at the first pixel data, so a file that is cut off in its pixels passes
        // here and readAllRows can still save the rows before the gap.
        if (tagOf(head + 4) == tagOf("IDAT")) break;
        constexpr uint64_t frame = 12; // length, name and checksum
        // The sum has 64 bits because of the type of `frame`, so a length near 4 GB can't wrap
        // around and lead backwards. A header chunk at 8 with 13 bytes of data leads to 8 + 13 +
        // 12 = 33.
        at += tagOf(head) + frame;
        if (at > end) throw KxlError::damaged;
    }
    // readHeader tells the library that the signature has been consumed, so the stream must stand
    // directly behind it.
    from.seek(8);
}

// Values as they are in the file, before the conversions that PngPicture::prepare requests. `type`
// is a set of bits for palette, colour and alpha, so grey() is true with and without an alpha
// channel.
struct PngHeader {
    png_uint_32 width = 0, height = 0;
    int depth = 0, type = 0, interlace = 0;
    bool grey() const { return !(type & PNG_COLOR_MASK_COLOR); }
};

// Has to be called before the other functions that take a PngFile for reading, as they query what
// png_read_info has collected here. A wrong signature gives wrongFormat, so that it can be told
// from a damaged PNG file.
void readHeader(ByteStream& from, PngFile& file, PngHeader& header) {
    png_byte signature[8];
    from.seek(0);
    if (from.read(signature, sizeof signature) != sizeof signature || png_sig_cmp(signature, 0, sizeof signature) != 0)
        throw KxlError::wrongFormat;
    checkLengths(from);
    file.run([&] {
        // Without this the library would look for the signature at the current position, find the
        // first chunk there and reject the file.
        png_set_sig_bytes(file.png, sizeof signature);
        // The last argument is the number of names in the list, each with four letters and a zero,
        // and must change with it. The library hands over these chunks as raw data, even those it
        // could interpret itself, which is how keepChunks gets them.
        png_set_keep_unknown_chunks(file.png, PNG_HANDLE_CHUNK_ALWAYS, keptChunks, 7);
        png_set_keep_unknown_chunks(file.png, PNG_HANDLE_CHUNK_NEVER, skippedChunks, 4);
        png_read_info(file.png, file.info);
        png_get_IHDR(file.png, file.info, &header.width, &header.height, &header.depth, &header.type, &header.interlace,
                     nullptr, nullptr);
    });
}

// Converts a resolution in pixels per metre. Whole numbers of these can't express 300 dots per inch exactly, so 11811
// is returned as 300 dots per inch: formats that store whole numbers per centimetre would otherwise make 299.7 of it.
Resolution resolutionByMetre(double x, double y) {
    // Inches are used only if both directions are within one unit of a whole number of dots per
    // inch. 2835 gives 72.009, and 72 dots are 2834.6 per metre, so it becomes 72. 3000 gives
    // 76.2, but 76 dots are 2992.1 per metre, so the metre is kept. Values that round to 0 stay in
    // metres too.
    constexpr double inch = 0.0254;
    const double across = std::round(x * inch), down = std::round(y * inch);
    const auto means = [](double byMetre, double byInch) { return std::abs(byInch / inch - byMetre) < 1; };
    if (across >= 1 && down >= 1 && means(x, across) && means(y, down)) return {Resolution::inch, across, down};
    return {Resolution::metre, x, y};
}

// If the file has no such chunk, the variables stay 0, which is the library's unknown unit. Files
// that only state a pixel ratio also get the default resolution.
Resolution resolutionOf(const PngFile& file) {
    png_uint_32 x = 0, y = 0;
    int unit = 0;
    png_get_pHYs(file.png, file.info, &x, &y, &unit);
    return unit == PNG_RESOLUTION_METER ? resolutionByMetre(x, y) : Resolution();
}

// The result points into memory owned by the library and is valid only as long as `file`. It is
// empty if there is no profile.
std::span<const uint8_t> profileOf(const PngFile& file) {
    png_charp name = nullptr;
    png_bytep profile = nullptr;
    png_uint_32 size = 0;
    int compression = 0;
    png_get_iCCP(file.png, file.info, &name, &compression, &profile, &size);
    return {profile, size};
}

// PngPicture::read calls this after png_read_end, so that chunks behind the pixels are included.
// The name is stored as a number, which writeKeptChunks takes apart again.
void keepChunks(const PngFile& file, KblImageRecord& image) {
    png_unknown_chunkp chunks = nullptr;
    const int count = png_get_unknown_chunks(file.png, file.info, &chunks);
    for (const png_unknown_chunk& chunk : std::span(chunks, size_t(std::max(count, 0))))
        keepSpecialData(image, 100, tagOf(chunk.name), {chunk.data, chunk.size});
}

// Sets unused entries to black.
void setColors(const PngFile& file, const PngHeader& header, std::vector<RGBQUAD>& colors) {
    std::fill(colors.begin(), colors.end(), RGBQUAD{});
    png_colorp palette = nullptr;
    int count = 0;
    // Both the number in the file and the size of the table limit the loop, as either can be
    // smaller. The library delivers red first, RGBQUAD starts with blue.
    if (png_get_PLTE(file.png, file.info, &palette, &count) != 0 && !header.grey()) {
        for (size_t i = 0; i < std::min(size_t(count), colors.size()); ++i)
            colors[i] = {palette[i].blue, palette[i].green, palette[i].red, 0};
        return;
    }
    // Pixels with 2 or 4 bits are unpacked to bytes without being scaled, so the ramp depends on
    // the depth in the file: 4 levels are 85 apart, 16 levels 17. Depth 16 counts as 8, because
    // prepare reduces such pixels; 65536 levels would give a distance of 0 and only black.
    const int levels = 1 << std::min(header.depth, 8);
    for (int i = 0; i < levels && size_t(i) < colors.size(); ++i) {
        const auto level = BYTE(i * (255 / (levels - 1)));
        colors[size_t(i)] = {level, level, level, 0};
    }
}

// Reads the pixels of one file.
class PngPicture {
public:
    // Keeps references only, so the stream, the file and the header must outlive this object.
    // readHeader must have filled the header before.
    PngPicture(ByteStream& from, PngFile& file, const PngHeader& header)
        : from(from)
        , file(file)
        , header(header) {}

    OwnedImage read(const KblLoadRequest& request, const Transfer& transfer);
    bool isComplete = false; // set by read()

private:
    void readTransparency();
    bool indicesTellAll(std::span<const png_byte> alphas);
    void prepare(bool keepAlpha);
    void readRows(const Transfer& transfer);
    void readSplitRows(const Transfer& transfer);
    bool readAllRows(const Transfer& transfer);
    void split(const uint8_t* row, int y, int first, int step);

    ByteStream& from;
    PngFile& file;
    const PngHeader& header;
    // For palettes and grey levels, `blue` holds the index of the transparent entry. The list
    // stays empty if `expand` is set.
    std::vector<KblTransparencyEntry> entries;
    // The file has transparency that can't be expressed by entries, so it is expanded to an alpha channel.
    bool expand = false;
    // `channels` counts what the library delivers after the conversions. An even number, 2 or 4,
    // means that the last channel is alpha, and several methods here rely on that.
    int channels = 0, passes = 1;
    int done = 0; // rows of the current pass
    size_t fileRowBytes = 0;
    // `alpha` stays null if the file has no alpha channel or the caller didn't request
    // transparency; split() then lays the pixels over white.
    Pixels pixels, alpha;
};

// Whether all colours are opaque, except for a few that are fully transparent.
bool PngPicture::indicesTellAll(std::span<const png_byte> alphas) {
    // With the opacities 255, 0, 255 there is one entry, for index 1. A value such as 128 or an
    // eleventh transparent colour ends the search with a partly filled list, which the caller has
    // to clear. read() copies the list without another test of its length, so the limit of ten
    // matters there too.
    for (size_t i = 0; i < alphas.size(); ++i) {
        if (alphas[i] == 255) continue;
        if (alphas[i] != 0 || entries.size() == 10) return false;
        entries.push_back({.blue = int(i), .kind = KblTransparencyEntry::index});
    }
    return true;
}

void PngPicture::readTransparency() {
    png_bytep alphas = nullptr;
    png_color_16p color = nullptr;
    int count = 0;
    if (png_get_tRNS(file.png, file.info, &alphas, &count, &color) == 0) return;
    if (header.type == PNG_COLOR_TYPE_PALETTE) {
        // The file may list fewer opacities than colours; the remaining colours are opaque and
        // need no entry.
        expand = !indicesTellAll({alphas, size_t(count)});
        if (expand) entries.clear();
    } else if (header.depth == 16) {
        // Many 16-bit colours become the same 8-bit colour, so an entry could make pixels
        // transparent that aren't. The library therefore compares the colours at full depth and
        // creates an alpha channel.
        expand = true;
    } else if (header.grey()) {
        // The grey level can serve as an index, since the pixels keep their values from the file
        // and setColors creates the ramp in the same order.
        entries.push_back({.blue = color->gray, .kind = KblTransparencyEntry::index});
    } else {
        entries.push_back({.red = color->red, .green = color->green, .blue = color->blue});
    }
}

// The transparency has to be known first, because the conversions depend on `expand`. The order
// matters at the end as well: only after png_read_update_info do the number of channels and the
// row size describe the converted rows.
void PngPicture::prepare(bool keepAlpha) {
    readTransparency();
    file.run([&] {
        if (expand && header.type == PNG_COLOR_TYPE_PALETTE) png_set_palette_to_rgb(file.png);
        if (expand) png_set_tRNS_to_alpha(file.png);
        if (header.depth == 16) png_set_scale_16(file.png);
        // Pixels with 2 or 4 bits get a byte each. Those with 1 bit stay packed, since they are
        // stored as a bitmap with 1 bit.
        if (header.depth == 2 || header.depth == 4) png_set_packing(file.png);
        png_set_bgr(file.png);
        // With this the library combines the passes of interlaced files itself and needs all rows
        // in each of them. It isn't called for rows with alpha, so these arrive as the narrower
        // rows of each pass, which readSplitRows distributes.
        if (!expand && !(header.type & PNG_COLOR_MASK_ALPHA)) passes = png_set_interlace_handling(file.png);
        png_read_update_info(file.png, file.info);
        channels = png_get_channels(file.png, file.info);
        fileRowBytes = png_get_rowbytes(file.png, file.info);
    });
    // Grey with alpha has 2 channels and gives 8 bits, a palette expanded to colour and alpha has
    // 4 and gives 24. The depth in the file only matters for a single bit, and only if nothing was
    // expanded to colours.
    const int depth = channels >= 3 ? 24 : header.depth == 1 ? 1 : 8;
    pixels = pixelsFor(from, header.width, header.height, depth);
    if (depth <= 8) setColors(file, header, pixels->colors);
    if (keepAlpha && channels % 2 == 0) {
        alpha = newPixels(header.width, header.height, 8);
        setGreyRamp(*alpha);
    }
}

// Splits a row of pixels with alpha and stores it in every `step`-th column. If the alpha isn't requested, the pixels
// are laid over white.
void PngPicture::split(const uint8_t* row, int y, int first, int step) {
    // `row` moves on by one pixel while `x` jumps by `step`. In the second pass, with first = 4
    // and step = 8, a row 20 pixels wide supplies two pixels, for columns 4 and 12. Grey levels
    // can be laid over white like colours, because here the palette is a full ramp and index and
    // level are the same.
    uint8_t *out = pixels->row(y), *opacity = alpha ? alpha->row(y) : nullptr;
    const int colors = channels - 1;
    for (int x = first; x < pixels->width; x += step, row += channels) {
        for (int i = 0; i < colors; ++i)
            out[x * colors + i] = opacity ? row[i] : overLevel(row[i], row[colors], 255);
        if (opacity) opacity[x] = row[colors];
    }
}

// An interlaced file contains a coarse picture, followed by the missing pixels in six further passes. Rows with alpha
// are combined here; for others the library does it.
void PngPicture::readSplitRows(const Transfer& transfer) {
    const bool interlaced = header.interlace != PNG_INTERLACE_NONE;
    // Large enough for every pass, since it has the size of a row in full width.
    std::vector<uint8_t> row(fileRowBytes);
    for (int pass = 0; pass < (interlaced ? 7 : 1); ++pass) {
        const int rows = interlaced ? int(PNG_PASS_ROWS(header.height, pass)) : pixels->height;
        // A picture 4 pixels wide has nothing in the second pass, which begins at column 4. The
        // library skips such a pass, so rows requested for it would be taken from the next one.
        if (interlaced && PNG_PASS_COLS(header.width, pass) == 0) continue;
        for (int i = 0; i < rows; ++i) {
            file.run([&] { png_read_row(file.png, row.data(), nullptr); });
            if (interlaced)
                split(row.data(), int(PNG_ROW_FROM_PASS_ROW(i, pass)), int(PNG_PASS_START_COL(pass)),
                      1 << PNG_PASS_COL_SHIFT(pass));
            else
                split(row.data(), i, 0, 1);
            // Set only after the row has been stored, so this is also the index of the first
            // missing row if the next one fails.
            done = i + 1;
            transfer.report(pass * pixels->height + i, (interlaced ? 7 : 1) * pixels->height);
        }
    }
}

// In interlaced files each pass adds its pixels to what the earlier ones left in the row, so every
// pass must get the same memory and nothing may change the rows in between.
void PngPicture::readRows(const Transfer& transfer) {
    for (int pass = 0; pass < passes; ++pass)
        for (int y = 0; y < pixels->height; ++y) {
            uint8_t* row = pixels->row(y);
            file.run([&] { png_read_row(file.png, row, nullptr); });
            done = y + 1;
            transfer.report(pass * pixels->height + y, passes * pixels->height);
        }
}

// Returns false if the file is damaged after the first rows. Damaged interlaced files are rejected, since pixels would
// be missing everywhere.
bool PngPicture::readAllRows(const Transfer& transfer) {
    const KxlError error = errorOf([&] { channels % 2 == 0 ? readSplitRows(transfer) : readRows(transfer); });
    if (error == KxlError::none) return true;
    // Only damage in the data is tolerated, and only if there is at least one row to show. Other
    // errors go on to the caller.
    if (error != KxlError::damaged || done == 0 || header.interlace != PNG_INTERLACE_NONE) throw error;
    const int missing = pixels->bitsPerPixel < 24 ? 0 : 128; // grey, like in damaged JPEG files
    // If reading row 40 fails, `done` is 40 and the rows from there on are filled. They become
    // opaque, so that the filling is visible in pictures with alpha.
    for (int y = done; y < pixels->height; ++y) {
        std::memset(pixels->row(y), missing, pixels->rowBytes);
        if (alpha) std::memset(alpha->row(y), 255, alpha->rowBytes);
    }
    return false;
}

// The order of the steps matters: prepare creates the pixel memory that readAllRows fills, and the
// profile and chunks are collected after the end of the file has been read. Damage in the rows
// gives an image with isComplete = false instead of an exception, if readAllRows can accept it.
OwnedImage PngPicture::read(const KblLoadRequest& request, const Transfer& transfer) {
    const bool keepTransparency = request.wants(requestTransparency);
    prepare(keepTransparency);
    isComplete = readAllRows(transfer);
    // Errors are ignored here, as all pixels are present. After damage in the rows this is left
    // out, so only chunks in front of the pixels are kept.
    if (isComplete) // the end of the file may be missing
        errorOf([&] { file.run([&] { png_read_end(file.png, file.info); }); });
    OwnedImage image = createImage(pixels);
    WriteLock writing(image.get());
    std::copy(entries.begin(), entries.end(), writing->transparency.begin());
    writing->transparencyCount = int(entries.size());
    keepProfile(*writing, 100, profileOf(file));
    keepChunks(file, *writing);
    // An alpha channel that wasn't requested has already been laid over white in split(), so only
    // entries and unwanted palettes are left for the second branch. The count is reset there
    // because the entries no longer apply to the flattened pixels.
    if (keepTransparency) {
        if (alpha) writing->alphaImage = createImage(alpha);
    } else if (!entries.empty() || (pixels->bitsPerPixel < 24 && !request.wants(requestPalette))) {
        writing.setPixels(flattened(*writing, nullptr, {255, 255, 255, 0}));
        writing->transparencyCount = 0;
    }
    return image;
}

// Has no data of its own: each call opens its own PngFile, so one constant object can serve all
// callers.
class PngReader final : public RowCodec, public StreamReader {
public:
    void readInfo(ByteStream& from, KblCodecHeader& out) const override {
        PngFile file(from, PngFile::read);
        PngHeader header;
        readHeader(from, file, header);
        out.width = int(header.width);
        out.height = int(header.height);
        // Depths 2 and 16 aren't stored as such. With colours they are reported as 24 bits,
        // otherwise as 8: a palette with 2 bits gives 24, grey with 16 bits gives 8, while a
        // palette with 4 bits stays 4.
        const bool odd = header.depth == 2 || header.depth == 16;
        const bool colors = header.type & PNG_COLOR_MASK_COLOR && (odd || header.type != PNG_COLOR_TYPE_PALETTE);
        out.bpp = colors ? 24 : odd ? 8 : header.depth;
        out.flags = header.interlace ? 0x40 : 0;
        out.description = resourceText(header.interlace ? HeldInterlaced : HeldDeflateCompression);
        out.fileSize = from.size();
        const Resolution resolution = resolutionOf(file);
        // resolutionOf returns metres, inches or an empty resolution, so whatever isn't in metres
        // needs no conversion. 3000 per metre are 76.2 and become 76.
        const double inches = resolution.unit == Resolution::metre ? 0.0254 : 1;
        out.xDpi = int(resolution.x * inches + 0.5);
        out.yDpi = int(resolution.y * inches + 0.5);
    }

    void read(ByteStream& from, KblLoadRequest& request, const Transfer& transfer) const override {
        using Info = tagKxlFormatInfo;
        constexpr auto none = Info::unknownColors;
        // Indexed by the colour type in the header. Palettes may hold greys only, which is found out when they are
        // loaded.
        static constexpr int colorModes[] = {Info::grey, none, Info::rgb, none, Info::grey, none, Info::rgb};
        PngFile file(from, PngFile::read);
        PngHeader header;
        readHeader(from, file, header);
        request.format = pngFormat;
        request.width = int(header.width);
        request.height = int(header.height);
        // The channels are queried before prepare() requests conversions, so they are those of the
        // file. Colour with alpha has 4 * 8 = 32 bits and is reported as 24.
        request.bpp = std::min(24, header.depth * png_get_channels(file.png, file.info));
        request.resolution = resolutionOf(file);
        request.count = 1;
        request.options = 4;
        request.colorMode = colorModes[header.type];
        if (header.type & PNG_COLOR_MASK_ALPHA) request.formatFlags |= tagKxlFormatInfo::animated;
        if (header.interlace) request.formatFlags |= tagKxlFormatInfo::interlaced;
        // Everything above is also filled in if only information is requested. The limit for the
        // sides comes after this, so it applies only when pixels are to be loaded.
        if (!request.wants(requestImage | requestPreview)) return;
        if (header.width > png_uint_32(maxSide) || header.height > png_uint_32(maxSide)) throw KxlError::unsupported;
        PngPicture picture(from, file, header);
        request.image = picture.read(request, transfer);
        if (!picture.isComplete) request.formatFlags |= tagKxlFormatInfo::incomplete;
    }
};

// ---- writing ----------------------------------------------------------------------------------------------------

// Transparent palette entries or a single transparent colour don't need an alpha channel.
bool needsAlpha(const KblImageRecord& image) {
    if (image.alphaImage) return true;
    const std::span entries(image.transparency.data(), size_t(image.transparencyCount));
    // In a palette image, entries that name an index can be written as transparent palette
    // entries. Any other kind needs an alpha channel.
    if (image.pixels->bitsPerPixel <= 8)
        return std::ranges::any_of(entries, [](const auto& entry) { return entry.kind != entry.index; });
    // PNG can mark one exact colour as transparent, so a second entry or a tolerance needs an
    // alpha channel.
    return entries.size() > 1 || (entries.size() == 1 && (entries[0].kind != entries[0].color || entries[0].tolerance));
}

// Expects at most 256 colours. The pixels are passed separately, since they may differ from those
// of the image after preparation for writing.
void writePalette(PngFile& file, const KblImageRecord& image, const PixelMemory& pixels) {
    png_color palette[256];
    for (size_t i = 0; i < pixels.colors.size(); ++i)
        palette[i] = {pixels.colors[i].rgbRed, pixels.colors[i].rgbGreen, pixels.colors[i].rgbBlue};
    png_byte alphas[256];
    std::fill(std::begin(alphas), std::end(alphas), 255);
    int count = 0;
    for (int i = 0; i < image.transparencyCount; ++i) {
        const KblTransparencyEntry& entry = image.transparency[size_t(i)];
        // The index comes from the image and may lie outside the palette; such entries are
        // skipped, as they would be written beyond the used part of the array.
        const bool known = entry.blue >= 0 && size_t(entry.blue) < pixels.colors.size();
        if (entry.kind != KblTransparencyEntry::index || !known) continue;
        alphas[entry.blue] = 0;
        // The list only has to reach the last transparent colour, since PNG treats the rest as
        // opaque. Indices 2 and 5 give a count of 6, with 255 for the colours between them.
        count = std::max(count, entry.blue + 1);
    }
    file.run([&] {
        png_set_PLTE(file.png, file.info, palette, int(pixels.colors.size()));
        if (count > 0) png_set_tRNS(file.png, file.info, alphas, count, nullptr);
    });
}

// Only called if neither an alpha channel nor a palette or grey levels are written. needsAlpha has
// then left at most one entry for a true colour image. The components are limited to 8 bits, the
// depth of the file.
void writeTransparentColor(PngFile& file, const KblImageRecord& image) {
    const KblTransparencyEntry& entry = image.transparency[0];
    if (image.transparencyCount == 0) return;
    const png_color_16 color{.red = png_uint_16(entry.red & 255),
                             .green = png_uint_16(entry.green & 255),
                             .blue = png_uint_16(entry.blue & 255)};
    file.run([&] { png_set_tRNS(file.png, file.info, nullptr, 0, &color); });
}

void writeResolution(PngFile& file, const Resolution& resolution) {
    // Indexed by the unit: none, inch, centimetre, metre. 300 dots per inch give 11811.02 and are
    // stored as 11811, from which resolutionByMetre gets 300 again.
    static constexpr double perMetre[] = {0, 39.37007874015748, 100, 1};
    const double scale = resolution.unit >= 0 && resolution.unit <= 3 ? perMetre[resolution.unit] : 0;
    // The comparison is negated so that values that aren't numbers are left out as well.
    if (!(resolution.x > 0 && resolution.y > 0) || scale == 0) return;
    // PNG limits its numbers to 31 bits, and converting a larger floating-point value to an
    // integer would be undefined.
    const auto density = [&](double value) { return png_uint_32(std::min(value * scale + 0.5, 2147483647.0)); };
    const png_uint_32 x = density(resolution.x), y = density(resolution.y);
    file.run([&] { png_set_pHYs(file.png, file.info, x, y, PNG_RESOLUTION_METER); });
}

// Writes the chunk directly, since the PNG library rejects profiles with minor errors, including the most widespread
// one.
void writeProfile(PngFile& file, std::span<const uint8_t> profile) {
    if (profile.empty()) return;
    // The length is given explicitly, since the text would otherwise end at the first zero. 11
    // letters, the terminating zero and the method 0 make 13 bytes.
    constexpr std::string_view name("ICC profile\0\0", 13); // followed by the compression method
    // First the upper limit for the compressed size; compress() replaces it by the real one. The
    // vector keeps its larger size, so the length of the chunk must be calculated from `size`.
    uLongf size = compressBound(uLong(profile.size()));
    std::vector<uint8_t> chunk(name.begin(), name.end());
    chunk.resize(name.size() + size);
    if (compress(&chunk[name.size()], &size, profile.data(), uLong(profile.size())) != Z_OK) throw KxlError::write;
    file.run([&] {
        png_write_chunk(file.png, reinterpret_cast<const png_byte*>("iCCP"), chunk.data(), name.size() + size);
    });
}

// The second place is used for pictures without a palette too.
enum ChunkPlace { beforePalette, behindPalette };
void writeKeptChunks(PngFile& file, const KblImageRecord& image, ChunkPlace place) {
    // The tags are chunk names only if the data comes from a PNG file; those of other formats
    // would give meaningless chunks.
    if (!image.specialData || image.specialData->format != pngFormat) return;
    const SIZE size{image.pixels->width, image.pixels->height};
    for (const tagSpecialDataBlock& block : image.specialData->all()) {
        // The profile is left out because writeProfile writes it. Each other block passes this
        // test in exactly one of the two calls.
        if (block.tag == profileTag || aboutColors(block.tag) != (place == beforePalette)) continue;
        // The data is changed below, and the image is only locked for reading, so this works on a
        // copy.
        std::vector<uint8_t> data(static_cast<const uint8_t*>(block.data),
                                  static_cast<const uint8_t*>(block.data) + block.size);
        if (block.tag == cameraChunk) {
            standUpright(data);
            dropPreview(data);
        }
        if (block.tag == tagOf("iTXt")) renewPacket(data, size);
        // This may replace the data, so it has to come before the chunk is written. If it does,
        // the chunk is written as plain text, whatever its name was before.
        const uint32_t tag = renewRawProfile(data, size) ? tagOf("tEXt") : block.tag;
        const png_byte name[] = {png_byte(tag >> 24), png_byte(tag >> 16), png_byte(tag >> 8), png_byte(tag), 0};
        file.run([&] { png_write_chunk(file.png, name, data.data(), data.size()); });
    }
}

// Writes data from other formats only; those of PNG files are preserved as chunks.
void writeCameraData(PngFile& file, const KblImageRecord& image) {
    const auto own = cameraDataOf(image);
    if (!own || (image.specialData && image.specialData->format == pngFormat)) return;
    const int width = image.pixels->width, height = image.pixels->height;
    const auto exif = exifOfPicture(*own, width, height);
    exif->standUpright();
    exif->blankMakersPictures();
    // The block starts with a mark that the PNG chunk doesn't contain, so the mark is skipped when
    // writing. A block that is no longer than the mark holds no data.
    const std::vector<uint8_t> block = buildExifOfNewFile(*exif, width, height, 0);
    if (block.size() <= exifMark.size()) return;
    file.run([&] {
        png_write_chunk(file.png, reinterpret_cast<const png_byte*>("eXIf"), &block[exifMark.size()],
                        block.size() - exifMark.size());
    });
}

void writePacket(PngFile& file, std::span<const uint8_t> packet) {
    if (packet.empty()) return;
    std::vector<uint8_t> data(packetKeyword.begin(), packetKeyword.end());
    // The four zeros are the compression flag, the method and the ends of the two empty texts. The
    // zero that ends the keyword isn't among them, so packetKeyword must contain it.
    data.insert(data.end(), 4, 0); // no compression, empty language and translated keyword
    data.insert(data.end(), packet.begin(), packet.end());
    file.run([&] { png_write_chunk(file.png, reinterpret_cast<const png_byte*>("iTXt"), data.data(), data.size()); });
}

void writeRecords(PngFile& file, std::span<const uint8_t> records) {
    if (records.empty()) return;
    const std::string text = recordsForPng(records);
    file.run([&] {
        png_write_chunk(file.png, reinterpret_cast<const png_byte*>("tEXt"),
                        reinterpret_cast<const png_byte*>(text.data()), text.size());
    });
}

void writeRows(PngFile& file, const PngRows& rows, const Transfer& transfer) {
    int passes = 1;
    // Returns 7 for interlaced files, otherwise 1. The library picks the pixels of each pass
    // itself, so it must get all rows in full width every time.
    file.run([&] { passes = png_set_interlace_handling(file.png); });
    const int height = rows.pixels.height;
    std::vector<uint8_t> row(rows.bytes());
    for (int pass = 0; pass < passes; ++pass)
        for (int y = 0; y < height; ++y) {
            rows.copy(y, row.data());
            transfer.report(pass * height + y, passes * height);
            file.run([&] { png_write_row(file.png, row.data()); });
        }
    file.run([&] { png_write_end(file.png, nullptr); });
}

// Returns the pixels as grey levels without a palette, or null if there are colours or transparent pixels.
Pixels greyLevels(const KblImageRecord& image, const Pixels& pixels) {
    const auto isGrey = [](const RGBQUAD& color) {
        return color.rgbRed == color.rgbGreen && color.rgbGreen == color.rgbBlue;
    };
    if (image.transparencyCount > 0 || pixels->bitsPerPixel > 8 || !std::ranges::all_of(pixels->colors, isGrey))
        return nullptr;
    // The distance between neighbouring levels in a PNG file without a palette: 255 for 1 bit, 17
    // for 4 bits, 1 for 8 bits.
    const int step = 255 / ((1 << pixels->bitsPerPixel) - 1);
    // Starts one step below black, as the comparison adds the step first. A palette of black and
    // white passes with 0 and 255, and its indices can be written as levels unchanged. With white
    // first the comparison fails, and the pixels are converted to 8 bits.
    int level = -step;
    if (std::ranges::all_of(pixels->colors, [&](const RGBQUAD& color) { return color.rgbRed == (level += step); }))
        return pixels;
    const Pixels levels = newPixels(pixels->width, pixels->height, 8);
    std::vector<uint8_t> colors(size_t(pixels->width) * 3);
    for (int y = 0; y < pixels->height; ++y) {
        // The three components are equal after the test above, so the first one is the level.
        trueColorRow(*pixels, pixels->row(y), colors.data());
        for (int x = 0; x < pixels->width; ++x)
            levels->row(y)[x] = colors[size_t(x) * 3];
    }
    return levels;
}

class PngWriter final : public StreamWriter {
public:
    void write(ByteStream& to, HIMAGE image, const tagKxlFormatInfo& settings,
               const Transfer& transfer) const override {
        // Held until the file is complete, since the pixels, the palette and the kept data are
        // used up to the end.
        const ReadLock reading(image);
        if (!reading) throw KxlError::badArgument;
        const Pixels alpha = needsAlpha(*reading) ? opacityOf(*reading) : nullptr;
        Pixels pixels = pixelsForWriting(reading);
        // Palette images can't have an alpha channel.
        if (alpha && pixels->bitsPerPixel <= 8) pixels = trueColor(*pixels);
        // A grey profile requires a file with grey levels, so it is used only if greyLevels
        // succeeds and there is no alpha channel. In all other cases it is replaced by the RGB
        // profile, and grey pictures without a profile of their own are written with a palette.
        std::vector<uint8_t> profile = keptProfile(*reading, "GRAY"); // not allowed for palette images
        const Pixels levels = alpha || profile.empty() ? nullptr : greyLevels(*reading, pixels);
        if (levels)
            pixels = levels;
        else
            profile = keptProfile(*reading, "RGB ");
        // `indexed` also covers grey levels, which have no more than 8 bits either; `palette`
        // excludes them. Indexed and interlaced pictures go through writeRows, the rest through
        // packRows.
        const bool indexed = pixels->bitsPerPixel <= 8, palette = indexed && !levels,
                   interlaced = settings.flags & tagKxlFormatInfo::interlaced;
        PngFile file(to, PngFile::write);
        file.run([&] {
            // Must come before the palette is set, because the library checks the number of
            // colours against the type and depth given here. Grey levels are tested first, as they
            // count as indexed too.
            png_set_IHDR(file.png, file.info, png_uint_32(pixels->width), png_uint_32(pixels->height),
                         indexed ? pixels->bitsPerPixel : 8,
                         levels    ? PNG_COLOR_TYPE_GRAY
                         : palette ? PNG_COLOR_TYPE_PALETTE
                         : alpha   ? PNG_COLOR_TYPE_RGB_ALPHA
                                   : PNG_COLOR_TYPE_RGB,
                         interlaced ? PNG_INTERLACE_ADAM7 : PNG_INTERLACE_NONE, PNG_COMPRESSION_TYPE_DEFAULT,
                         PNG_FILTER_TYPE_DEFAULT);
        });
        if (palette)
            writePalette(file, *reading, *pixels);
        else if (!alpha && !levels)
            writeTransparentColor(file, *reading);
        writeResolution(file, reading->resolution);
        // The header is written in two parts so that colour chunks and the profile can be inserted
        // before the palette, as PNG demands. png_write_info then continues with the palette and
        // the transparency and doesn't repeat the first part.
        file.run([&] { png_write_info_before_PLTE(file.png, file.info); });
        writeKeptChunks(file, *reading, beforePalette);
        writeProfile(file, profile);
        file.run([&] { png_write_info(file.png, file.info); });
        writeKeptChunks(file, *reading, behindPalette);
        writeCameraData(file, *reading);
        const ForeignTexts texts = textsFromOtherFormat(*reading, pngFormat);
        writePacket(file, texts.packet);
        writeRecords(file, texts.records);
        (indexed || interlaced ? writeRows : packRows)(file, {*pixels, alpha.get()}, transfer);
    }
};

// Constant objects without state that exist as long as the program, so the pointers in the codec's
// description stay valid.
const PngReader reader;
const PngWriter writer;
} // namespace

const StreamReader& pngReader() { return reader; }
FormatCodec pngCodec() {
    return {.id = pngFormat,
            .names = {{".png", FormatPngPicture}},
            .abilities = {.transparency = PictureAbilities::Transparency::alpha,
                          .saved = true,
                          .options = {0x84, 0x84, 0x84, 0x84},
                          .usualOption = 0x84},
            .recognises = [](const FirstBytes& bytes) { return startsWith(bytes, "\x89PNG\r\n\x1A\n"); },
            .rows = &reader,
            .reader = &reader,
            .writer = &writer};
}
