/*
 * Turns the current page of an open TIFF file into an image. readTiffPage() reads the tags into a
 * TiffPage and chooses one of two ways: common kinds of colour go through TiffPicture, which
 * unpacks the samples itself, and others through readRare(), which leaves the conversion to
 * libtiff. TiffPicture passes each decoded row, or row of a tile, to put(), which stores colours
 * as blue, green and red and opacity in a separate picture of 8 bits. That opacity is dropped,
 * laid over white or attached to the image at the end. Strips and tiles that can't be decoded are
 * skipped as long as others can.
 */
#include "imaging/codecs/tiff_page.h"

#include "imaging/codecs/color_profile.h"

#include <algorithm>

#include "common/earlier_faxes.h"
#include "imaging/codecs/color_spaces.h"
#include "imaging/core/codec.h"
#include "imaging/core/masks.h"
#include "imaging/core/palettes.h"

namespace {
// Converts one sample of each pixel to a byte. Indices keep their value, levels are scaled.
void unpackSamples(const uint8_t* row, int bits, size_t first, size_t step, bool indices, std::span<uint8_t> out) {
    // Both first and step count samples, not bytes, which matters for every size except 8 bits.
    if (bits == 8) {
        row += first;
        for (uint8_t& value : out) {
            value = *row;
            row += step;
        }
    } else if (bits == 16) {
        // libtiff delivers words in the byte order of the machine, so the shift takes the high
        // byte in any file: 0xABCD becomes 0xAB.
        const auto* words = reinterpret_cast<const uint16_t*>(row) + first;
        for (uint8_t& value : out) {
            value = uint8_t(*words >> 8);
            words += step;
        }
    } else {
        // Other sizes are collected bit by bit, the highest bit first, since samples may cross
        // bytes. A level of 10 in 4 bits becomes 10 * 255 / 15 = 170, while an index of 10 stays
        // 10. Of more than 8 bits only the upper 8 remain: 0xABC in 12 bits becomes 0xAB.
        const uint32_t highest = (1u << bits) - 1;
        size_t at = first * size_t(bits);
        for (uint8_t& value : out) {
            uint32_t sample = 0;
            for (size_t bit = at; bit < at + size_t(bits); ++bit)
                sample = sample << 1 | (row[bit / 8] >> (7 - bit % 8) & 1);
            if (bits > 8) sample >>= bits - 8;
            value = uint8_t(indices || bits > 8 ? sample : sample * 255 / highest);
            at += step * size_t(bits);
        }
    }
}

// Stores the samples of a page in the picture, whether the channels are stored together or separately.
class TiffPicture {
public:
    TiffPicture(const TiffHandle& tiff, const TiffPage& page, const Transfer& transfer)
        : tiff(tiff)
        , page(page)
        , transfer(transfer)
        , step(page.planes ? 1 : page.samples) {}

    OwnedImage read(bool keepTransparency) {
        pixels = pixelsFor(tiff.file(), page.width, page.height, page.depth());
        if (page.indexed()) pixels->colors = page.colors(tiff);
        // The alpha picture must exist before anything is read, because wantedSamples() and put()
        // use it to decide whether the opacity is needed.
        if (hasAlpha()) {
            alpha = newPixels(page.width, page.height, 8);
            setGreyRamp(*alpha);
        }
        values.resize(page.width);
        // Channels stored separately are read one after the other, and those beyond the wanted
        // ones not at all. Channels stored together need a single pass.
        const int planes = page.planes ? wantedSamples() : 1;
        for (int plane = 0; plane < planes; ++plane)
            page.tiled ? readTiles(plane, planes) : readRows(plane, planes);
        if (!anythingRead) throw KxlError::damaged;
        if (alpha && firstExtraSample() == EXTRASAMPLE_UNSPECIFIED && isEmptyAlpha(*alpha))
            alpha = nullptr; // the fourth byte is only padding
        // Associated alpha means that the stored colours are already multiplied by it. This is
        // undone first, since laying them over white would otherwise apply the opacity twice.
        if (alpha && alphaIsMultiplied()) divideByAlpha();
        const bool isLaidOver = alpha && !keepTransparency;
        // Colours can be mixed with white directly. The exchange also empties alpha, so that it
        // isn't attached to the image below. Indices can't be mixed like levels, so they wait
        // until the image exists with its alpha and are replaced there.
        if (isLaidOver && !page.indexed()) layOver(*pixels, *std::exchange(alpha, nullptr), white);

        OwnedImage image = createImage(pixels);
        const WriteLock writing(image.get());
        keepProfile(*writing, 30, profile());
        if (alpha) writing->alphaImage = createImage(alpha);
        if (isLaidOver && page.indexed()) {
            writing.setPixels(flattenedIndices(*writing));
            writing->alphaImage.reset();
        }
        return image;
    }

private:
    std::span<const uint8_t> profile() const {
        uint32_t size = 0;
        const uint8_t* bytes = nullptr;
        return TIFFGetField(tiff, TIFFTAG_ICCPROFILE, &size, &bytes) ? std::span(bytes, size)
                                                                     : std::span<const uint8_t>();
    }

    int wantedSamples() const {
        // Inks want a fourth sample for black, colours one for the opacity. The page may have
        // fewer, such as inks without black, which give 3.
        const int wanted = page.indexed()                                       ? (alpha ? 2 : 1)
                           : alpha || page.photometric == PHOTOMETRIC_SEPARATED ? 4
                                                                                : 3;
        return std::min<int>(wanted, page.samples);
    }

    // If data can't be decoded, continues with the next strip.
    void readRows(int plane, int planes) {
        std::vector<uint8_t> row(size_t(TIFFScanlineSize64(tiff)));
        const uint32_t stripRows = std::max(1u, tiff.value<uint32_t>(TIFFTAG_ROWSPERSTRIP));
        for (uint32_t y = 0; y < page.height; ++y) {
            if (TIFFReadScanline(tiff, row.data(), y, uint16_t(plane)) < 0) {
                // Moves to the last row of the strip, from where the loop steps to the next one.
                // With strips of 8 rows, a failure at row 10 adds 6 - 1 and sets y to 15. The
                // other limit keeps y inside the page if a strip claims more rows than are left.
                y += std::min(page.height - y, stripRows - y % stripRows) - 1;
                continue;
            }
            anythingRead = true;
            put(0, int(y), int(page.width), plane, row.data());
            transfer.report(plane * pixels->height + int(y), planes * pixels->height - 1);
        }
    }

    void readTiles(int plane, int planes) {
        const auto width = tiff.value<uint32_t>(TIFFTAG_TILEWIDTH), height = tiff.value<uint32_t>(TIFFTAG_TILELENGTH);
        const uint64_t size = TIFFTileSize64(tiff), rowBytes = TIFFTileRowSize64(tiff);
        constexpr uint64_t usual = 64 << 20; // tiles can be larger than a small picture, but only up to a limit
        // The size must cover all rows of a tile, because put() below gets pointers computed from
        // rowBytes. The upper limit keeps a small file from demanding a huge buffer: 64 megabytes
        // plus 8 times the picture.
        if (width == 0 || height == 0 || size < rowBytes * height || size > usual + 8 * pixels->byteCount())
            throw KxlError::damaged;
        std::vector<uint8_t> tile(size);
        for (uint32_t top = 0; top < page.height; top += height) {
            for (uint32_t left = 0; left < page.width; left += width) {
                if (TIFFReadTile(tiff, tile.data(), left, top, 0, uint16_t(plane)) < 0) continue;
                anythingRead = true;
                // Tiles at the right and bottom edges extend beyond the picture, and only the part
                // inside is copied. With a width of 45 and tiles of 16, the third column starts at
                // 32 and supplies 13 pixels.
                const uint32_t columns = std::min(width, page.width - left), rows = std::min(height, page.height - top);
                for (uint32_t y = 0; y < rows; ++y)
                    put(int(left), int(top + y), int(columns), plane, tile.data() + y * rowBytes);
            }
            transfer.report(plane * pixels->height + int(top), planes * pixels->height - 1);
        }
    }

    // Stores count pixels that start at column x of row y. The argument plane is 0 if the channels
    // are stored together; otherwise row contains only the samples of that plane, and the pixels
    // are complete after several calls.
    void put(int x, int y, int count, int plane, const uint8_t* row) {
        uint8_t* out = pixels->row(y);
        // All calls share the buffer values, so a result must be used before the next sample is
        // unpacked.
        const auto unpack = [&](int sample) -> std::span<const uint8_t> {
            const std::span part(values.data(), size_t(count));
            unpackSamples(row, page.bits, page.planes ? 0 : size_t(sample), step, page.indexed() && sample == 0, part);
            return part;
        };
        // The second sample of an indexed page is its opacity. A separate plane 1 contains nothing
        // else, so the work ends there; samples stored together still have their indices to
        // deliver.
        if (page.indexed() && alpha && (plane == 1 || !page.planes)) {
            std::ranges::copy(unpack(1), alpha->row(y) + x);
            if (plane == 1) return;
        }
        // With one sample per pixel, the packed bits of the file already have the layout of the
        // picture: 45 pixels are 6 bytes.
        if (pixels->bitsPerPixel == 1 && step == 1) {
            std::copy_n(row, (count + 7) / 8, out + x / 8);
            return;
        }
        // For a picture of 1 bit, the bits are only set and never cleared, so the row must have
        // been zero before. Pixel 10 goes to byte 1, shifted left by 7 - 2 = 5.
        if (page.indexed()) {
            const auto indices = unpack(0);
            if (pixels->bitsPerPixel == 8)
                std::ranges::copy(indices, out + x);
            else
                for (int i = 0; i < count; ++i)
                    out[(x + i) / 8] |= uint8_t(indices[size_t(i)] << (7 - (x + i) % 8));
            return;
        }
        out += 3 * x;
        if (page.photometric == PHOTOMETRIC_RGB && page.bits == 8 && !page.planes) { // most files
            putColors(row, count, out, alpha ? alpha->row(y) + x : nullptr);
            return;
        }
        // A separate plane supplies one sample per call, samples stored together supply all wanted
        // ones. Sample 0 is red and goes to the third byte of the pixel, sample 2 is blue and goes
        // to the first. Black comes last in both cases, when the other inks are already in place.
        const int first = page.planes ? plane : 0, last = page.planes ? plane : wantedSamples() - 1;
        for (int sample = first; sample <= last; ++sample) {
            const auto levels = unpack(sample);
            if (sample < 3)
                for (size_t i = 0; i < levels.size(); ++i)
                    out[3 * i + 2 - size_t(sample)] = levels[i];
            else if (alpha)
                std::ranges::copy(levels, alpha->row(y) + x);
            else
                mixInks(out, levels);
        }
        // This is reached once per row of pixels, after the third sample. For inks with black
        // stored together last is 3, and mixInks() has done the conversion.
        if (last == 2) finishColors(out, count);
    }

    void putColors(const uint8_t* row, int count, uint8_t* out, uint8_t* opacity) const {
        for (int i = 0; i < count; ++i, row += step, out += 3) {
            out[0] = row[2];
            out[1] = row[1];
            out[2] = row[0];
            if (opacity) *opacity++ = row[3];
        }
    }

    // Until here the bytes contain amounts of ink instead of light. Each of the three is combined
    // with the black of its pixel and replaced by the resulting light.
    static void mixInks(uint8_t* out, std::span<const uint8_t> black) {
        for (const uint8_t level : black)
            for (int i = 0; i < 3; ++i, ++out)
                *out = lightOfInks(*out, level);
    }

    // Converts colours that are complete when the third sample is read.
    void finishColors(uint8_t* out, int count) const {
        // Without black, light is just the opposite of ink: full ink of 255 becomes 0. Separate
        // planes with a fourth sample also get here, but have to wait for their black.
        if (page.photometric == PHOTOMETRIC_SEPARATED && page.samples == 3) {
            std::transform(out, out + 3 * count, out, [](uint8_t ink) { return uint8_t(255 - ink); });
        } else if (page.photometric == PHOTOMETRIC_CIELAB) {
            // Lightness was stored in the place of red, and the two colour axes in those of green
            // and blue. The axes are signed: a byte of 0xF6 means -10.
            for (int i = 0; i < count; ++i, out += 3) {
                const RGBQUAD color = labToRgb(out[2], int8_t(out[1]), int8_t(out[0]));
                out[0] = color.rgbBlue;
                out[1] = color.rgbGreen;
                out[2] = color.rgbRed;
            }
        }
    }

    // Looks only at the first sample beyond the colours. A page that declares none gives the same
    // answer as one that declares it unspecified.
    uint16_t firstExtraSample() const {
        uint16_t count = 0;
        const uint16_t* kinds = nullptr;
        const bool isThere = TIFFGetField(tiff, TIFFTAG_EXTRASAMPLES, &count, &kinds) && count > 0;
        return isThere ? kinds[0] : uint16_t(EXTRASAMPLE_UNSPECIFIED);
    }
    // In colour pictures, the alpha channel often isn't declared.
    bool hasAlpha() const {
        // A fourth sample of RGB counts as alpha even if undeclared, and read() drops it again if
        // it turns out empty. Grey and palette pages need a declaration.
        if (page.photometric == PHOTOMETRIC_RGB) return page.samples > 3;
        return page.indexed() && page.samples > 1 && firstExtraSample() != EXTRASAMPLE_UNSPECIFIED;
    }
    // Palette indices and levels where 0 is white are left alone, since multiplying by the opacity
    // isn't meaningful for indices and would lighten the latter.
    bool alphaIsMultiplied() const {
        const bool isLight = page.photometric == PHOTOMETRIC_RGB || page.photometric == PHOTOMETRIC_MINISBLACK;
        return isLight && firstExtraSample() == EXTRASAMPLE_ASSOCALPHA;
    }
    // A level of 64 at an opacity of 128 becomes 64 * 255 / 128 = 127. Levels above their opacity
    // are limited to 255. Opacity 0 is left out because it can't be a divisor, and 255 because it
    // changes nothing.
    void divideByAlpha() {
        const int channels = pixels->bitsPerPixel / 8;
        for (int y = 0; y < pixels->height; ++y) {
            uint8_t* color = pixels->row(y);
            const uint8_t* opacity = alpha->row(y);
            for (int x = 0; x < pixels->width; ++x, ++opacity)
                for (int i = 0; i < channels; ++i, ++color)
                    if (*opacity > 0 && *opacity < 255) *color = uint8_t(std::min(255, *color * 255 / *opacity));
        }
    }

    const TiffHandle& tiff;
    const TiffPage& page;
    const Transfer& transfer;
    const size_t step; // bytes between the same samples of adjacent pixels
    Pixels pixels, alpha;
    std::vector<uint8_t> values;
    bool anythingRead = false;
};

bool callsWhiteBlack(const TiffHandle& tiff, int compression) {
    return isEarlierFax(compression, TIFFCurrentDirOffset(tiff), TIFFIsBigEndian(tiff) != 0,
                        [&](uint64_t place, size_t count) {
                            tiff.file().seek(place);
                            return tiff.file().readBlock(count);
                        });
}

// Some files contain invalid coefficients, which libtiff rejects.
void useUsualCoefficients(const TiffHandle& tiff) {
    constexpr float usual[] = {0.299f, 0.587f, 0.114f};
    const float* own = nullptr;
    if (!TIFFGetFieldDefaulted(tiff, TIFFTAG_YCBCRCOEFFICIENTS, &own) || !own) return;
    // The comparisons are also false for values that aren't numbers, so these are replaced as
    // well.
    const bool usable = std::all_of(own, own + 3, [](float value) { return value > 0 && value < 1; });
    if (!usable) TIFFSetField(tiff, TIFFTAG_YCBCRCOEFFICIENTS, usual);
}

// Uses the conversion of libtiff, for some strips at a time. It would apply the page's Orientation, which readers of
// this library must not do.
OwnedImage readRare(const TiffHandle& tiff, const TiffPage& page, const Transfer& transfer) {
    const Pixels pixels = pixelsFor(tiff.file(), page.width, page.height, 24);
    useUsualCoefficients(tiff);
    char message[1024];
    TIFFRGBAImage source;
    if (!TIFFRGBAImageOK(tiff, message) || !TIFFRGBAImageBegin(&source, tiff, 0, message)) throw KxlError::unsupported;
    const std::unique_ptr<TIFFRGBAImage, decltype(&TIFFRGBAImageEnd)> end(&source, TIFFRGBAImageEnd);
    // With the same orientation on both sides, libtiff has nothing to turn and delivers the top
    // row first.
    source.orientation = source.req_orientation = ORIENTATION_TOPLEFT;
    const uint32_t unit = tiff.value<uint32_t>(page.tiled ? TIFFTAG_TILELENGTH : TIFFTAG_ROWSPERSTRIP);
    // Bands follow the strips or rows of tiles, so that none has to be decoded for two bands. The
    // limits handle a missing tag, which gives 0, and a strip that claims more rows than the page
    // has.
    const uint32_t band = std::clamp(unit, 1u, page.height);
    std::vector<uint32_t> raster(size_t(band) * page.width);
    bool anythingRead = false;
    for (uint32_t top = 0; top < page.height; top += band) {
        const uint32_t rows = std::min(band, page.height - top);
        source.row_offset = int(top);
        // Clearing removes the previous band, so that undecoded parts stay 0. Opaque black has its
        // alpha set and isn't 0, so any other value shows that something was decoded.
        std::ranges::fill(raster, 0);
        TIFFRGBAImageGet(&source, raster.data(), page.width, rows);
        anythingRead = anythingRead || std::ranges::any_of(raster, [](uint32_t color) { return color != 0; });
        for (uint32_t y = 0; y < rows; ++y) {
            uint8_t* out = pixels->row(int(top + y));
            for (uint32_t x = 0; x < page.width; ++x) {
                const uint32_t color = raster[size_t(y) * page.width + x];
                *out++ = uint8_t(TIFFGetB(color));
                *out++ = uint8_t(TIFFGetG(color));
                *out++ = uint8_t(TIFFGetR(color));
            }
        }
        transfer.report(int(top), pixels->height);
    }
    if (!anythingRead) throw KxlError::damaged;
    return createImage(pixels);
}
} // namespace

TiffPage::TiffPage(const TiffHandle& tiff)
    : width(tiff.value<uint32_t>(TIFFTAG_IMAGEWIDTH))
    , height(tiff.value<uint32_t>(TIFFTAG_IMAGELENGTH))
    , bits(tiff.value<uint16_t>(TIFFTAG_BITSPERSAMPLE))
    , samples(tiff.value<uint16_t>(TIFFTAG_SAMPLESPERPIXEL))
    , photometric(tiff.value<uint16_t>(TIFFTAG_PHOTOMETRIC))
    , compression(tiff.value<uint16_t>(TIFFTAG_COMPRESSION))
    , tiled(TIFFIsTiled(tiff) != 0)
    , planes(tiff.value<uint16_t>(TIFFTAG_PLANARCONFIG) == PLANARCONFIG_SEPARATE && samples > 1) {
    // Missing tags without a default arrive as 0 and are refused here. Later code relies on this,
    // for instance when it divides by the highest level.
    if (width == 0 || height == 0 || bits == 0 || samples == 0) throw KxlError::damaged;
    // Some fax pages name the wrong one of the two grey kinds. The correction is made here so that
    // colors() builds the right ramp.
    if (photometric == PHOTOMETRIC_MINISBLACK && callsWhiteBlack(tiff, compression))
        photometric = PHOTOMETRIC_MINISWHITE;
    // The tag's value is the index: 1 means no unit, 2 inches and 3 centimetres. Without a known
    // unit and two positive numbers, the resolution is 72 by 72 with no unit.
    static constexpr Resolution::Unit units[] = {Resolution::none, Resolution::none, Resolution::inch,
                                                 Resolution::centimetre};
    const auto unit = tiff.value<uint16_t>(TIFFTAG_RESOLUTIONUNIT);
    const auto x = tiff.value<float>(TIFFTAG_XRESOLUTION), y = tiff.value<float>(TIFFTAG_YRESOLUTION);
    const bool known = unit < std::size(units) && units[unit] != Resolution::none && x > 0 && y > 0;
    resolution = known ? Resolution{units[unit], x, y} : Resolution{Resolution::none, 72, 72};
}

std::vector<RGBQUAD> TiffPage::colors(const TiffHandle& tiff) const {
    // There are 2 or 256 entries even if the page uses fewer. With 4 bits, the entries from 16 on
    // remain black.
    std::vector<RGBQUAD> colors(depth() == 1 ? 2 : 256);
    const size_t count = size_t(1) << std::min<int>(bits, 8);
    if (photometric != PHOTOMETRIC_PALETTE) {
        for (size_t i = 0; i < count; ++i) {
            // Spreads the levels over the whole range: index 5 of 16 gives 5 * 255 / 15 = 85, or
            // 170 if 0 is white. More than 8 bits use 256 levels, since unpackSamples() keeps only
            // the high byte.
            const int level = int(i * 255 / (count - 1));
            const auto shown = BYTE(photometric == PHOTOMETRIC_MINISWHITE ? 255 - level : level);
            colors[i] = {shown, shown, shown, 0};
        }
        return colors;
    }
    const uint16_t *red = nullptr, *green = nullptr, *blue = nullptr;
    if (bits > 8 || !TIFFGetField(tiff, TIFFTAG_COLORMAP, &red, &green, &blue)) throw KxlError::unsupported;
    // Old programs wrote values of 8 bits.
    const auto isWide = [&](const uint16_t* values) {
        return std::any_of(values, values + count, [](uint16_t value) { return value > 255; });
    };
    // One value above 255 in any channel shows that the whole map has 16 bits. Judging each
    // channel alone would misread one that has only small values.
    const bool wide = isWide(red) || isWide(green) || isWide(blue);
    const auto byte = [&](uint16_t value) { return BYTE(wide ? value * 255 / 65535 : value); };
    for (size_t i = 0; i < count; ++i)
        colors[i] = {byte(blue[i]), byte(green[i]), byte(red[i]), 0};
    return colors;
}

OwnedImage readTiffPage(const TiffHandle& tiff, bool keepTransparency, const Transfer& transfer) {
    TiffPage page(tiff);
    if (page.photometric == PHOTOMETRIC_YCBCR && page.compression == COMPRESSION_JPEG && !page.planes) {
        // The JPEG decoder converts colours without extra cost.
        TIFFSetField(tiff, TIFFTAG_JPEGCOLORMODE, JPEGCOLORMODE_RGB);
        // Only this copy of the page changes, so that the samples take the usual path for RGB. The
        // mode must be set before the rows are read and their size is asked for.
        page.photometric = PHOTOMETRIC_RGB;
    }
    const uint16_t common[] = {PHOTOMETRIC_MINISWHITE, PHOTOMETRIC_MINISBLACK, PHOTOMETRIC_RGB,
                               PHOTOMETRIC_PALETTE,    PHOTOMETRIC_SEPARATED,  PHOTOMETRIC_CIELAB};
    if (std::ranges::find(common, page.photometric) == std::end(common)) return readRare(tiff, page, transfer);
    const bool numbers = tiff.value<uint16_t>(TIFFTAG_SAMPLEFORMAT) != SAMPLEFORMAT_IEEEFP;
    const size_t needed = page.indexed() ? 1 : 3;
    // What unpackSamples() can handle: whole numbers of up to 16 bits, and at least the samples of
    // one index or three colours. Pages for readRare() have left before this check.
    if (page.bits > 16 || page.samples > 64 || page.samples < needed || !numbers) throw KxlError::unsupported;
    return TiffPicture(tiff, page, transfer).read(keepTransparency);
}
