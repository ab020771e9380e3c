// Writes TIFF files with all pages of an image.
#include <algorithm>

#include <fmt/format.h>

#include "imaging/codecs/codecs.h"
#include "imaging/codecs/color_profile.h"
#include "imaging/codecs/foreign_texts.h"
#include "imaging/codecs/photoshop_resources.h"
#include "imaging/codecs/tiff_library.h"
#include "imaging/core/exif_data.h"
#include "imaging/core/formats.h"
#include "imaging/core/masks.h"
#include "imaging/core/pages.h"
#include "imaging/core/special_data.h"
#include "imaging/core/true_color.h"
#include "platform/base/time.h"

namespace {
// Tells whether colour i of the palette is the grey `first` + i * `step`. With 255 and -255 this
// fits a palette of white and black, in this order; with 0 and 1 it fits 0, 1, 2 and so on. An
// index then equals the grey value, and no palette has to be stored.
bool isRamp(const PixelMemory& pixels, int first, int step) {
    int level = first;
    for (const RGBQUAD& color : pixels.colors) {
        if (color != RGBQUAD{BYTE(level), BYTE(level), BYTE(level), 0}) return false;
        level += step;
    }
    return true;
}

// Writes one page.
class TiffPageWriter {
public:
    // Settles how the page is stored and sets its tags, which must be done before writeRows().
    // Alpha is given up for CMYK, whose four samples are all inks, and for faxes, which would
    // otherwise grow to 24 bits.
    TiffPageWriter(const TiffHandle& tiff, const ReadLock& image, const tagKxlFormatInfo& settings)
        : tiff(tiff)
        , alpha(settings.colorMode == tagKxlFormatInfo::cmyk || isFax(image, settings) ? nullptr : opacityOf(*image))
        , pixels(alpha ? colorsBeside(image) : opaquePixels(image))
        , kind(kindOf(settings))
        , samples(kind == inks || alpha ? 4
                  : kind == colors      ? 3
                                        : 1) {
        setShape(settings);
        setResolution(image->resolution);
        setProfile(*image);
        // Otherwise the texts of the old file are kept.
        if (!(settings.flags & tagKxlFormatInfo::samePicture)) setOrigin(*image);
    }

    void writeRows(const Transfer& transfer) {
        // Large enough for both ways of filling it: a row as it is in memory, or four samples per
        // pixel. 19 pixels need 76 bytes with alpha, but only 57 for their colours.
        std::vector<uint8_t> row(std::max(pixels->rowBytes, size_t(pixels->width) * 4));
        for (int y = 0; y < pixels->height; ++y) {
            if (samples > 1)
                fillRow(y, pixels->row(y), row.data());
            else
                std::copy_n(pixels->row(y), pixels->rowBytes, row.data()); // encoders may modify their input
            if (TIFFWriteScanline(tiff, row.data(), uint32_t(y), 0) < 0) throw KxlError::write;
            transfer.report(y, pixels->height - 1);
        }
    }

private:
    // Static, because it is used while the members are still being initialised.
    static bool isFax(const ReadLock& image, const tagKxlFormatInfo& settings) {
        return image.pixels().bitsPerPixel == 1 && settings.options == tagKxlFormatInfo::group4;
    }
    static Pixels colorsBeside(const ReadLock& image) { // palette images can't have an alpha
        const Pixels pixels = pixelsForWriting(image);
        return pixels->bitsPerPixel <= 8 ? trueColor(*pixels) : pixels;
    }

    // The order matters: setShape() and setProfile() use these values as indices into their
    // tables.
    enum Kind { grey, whiteFirst, palette, colors, inks };

    Kind kindOf(const tagKxlFormatInfo& settings) const {
        // With one bit, only black and white in either order can do without a palette. Any other
        // two colours are stored as `palette`.
        if (pixels->bitsPerPixel == 1 && isRamp(*pixels, 255, -255)) return whiteFirst;
        if (pixels->bitsPerPixel == 1 && isRamp(*pixels, 0, 255)) return grey;
        // Greys in another order than 0, 1, 2 and so on are a palette, too, since the indices
        // aren't grey values then. The CMYK setting has no effect on pictures of up to 8 bits.
        if (pixels->bitsPerPixel <= 8) return pixels->bitsPerPixel == 8 && isRamp(*pixels, 0, 1) ? grey : palette;
        return settings.colorMode == tagKxlFormatInfo::cmyk ? inks : colors;
    }

    uint16_t compressionOf(int option) const {
        switch (option) {
        case tagKxlFormatInfo::plain: return COMPRESSION_NONE;
        case tagKxlFormatInfo::packBits: return COMPRESSION_PACKBITS;
        // Group 4 can hold only one bit per pixel.
        case tagKxlFormatInfo::group4: return pixels->bitsPerPixel == 1 ? COMPRESSION_CCITTFAX4 : COMPRESSION_LZW;
        case tagKxlFormatInfo::jpeg:
            // JPEG changes values slightly. For an index into a palette, the neighbouring value
            // can be a quite different colour.
            return pixels->bitsPerPixel < 8 || kind == palette ? COMPRESSION_NONE : COMPRESSION_JPEG;
        case tagKxlFormatInfo::deflate: return COMPRESSION_DEFLATE;
        default: return COMPRESSION_LZW;
        }
    }

    template <typename... Values>
    void set(uint32_t tag, Values... values) const {
        // TIFFSetField() has variable arguments and can't convert them, so each value must already
        // have the type that libtiff expects for the tag. Hence the casts at the calls.
        if (!TIFFSetField(tiff, tag, values...)) throw KxlError::write;
    }

    // The compression is set before the predictor and the JPEG tags, because libtiff knows those
    // only once their codec is chosen. The strip size comes last, as it depends on the size of a
    // row.
    void setShape(const tagKxlFormatInfo& settings) const {
        static constexpr int photometric[] = {PHOTOMETRIC_MINISBLACK, PHOTOMETRIC_MINISWHITE, PHOTOMETRIC_PALETTE,
                                              PHOTOMETRIC_RGB, PHOTOMETRIC_SEPARATED};
        const uint16_t compression = compressionOf(settings.options);
        set(TIFFTAG_SUBFILETYPE, 0);
        set(TIFFTAG_IMAGEWIDTH, uint32_t(pixels->width));
        set(TIFFTAG_IMAGELENGTH, uint32_t(pixels->height));
        set(TIFFTAG_PLANARCONFIG, PLANARCONFIG_CONTIG);
        set(TIFFTAG_SAMPLESPERPIXEL, samples);
        set(TIFFTAG_BITSPERSAMPLE, std::min(pixels->bitsPerPixel, 8));
        set(TIFFTAG_COMPRESSION, int(compression));
        set(TIFFTAG_PHOTOMETRIC, photometric[kind]);
        if (alpha) {
            // Unassociated means that the colours aren't multiplied by the opacity, which is how
            // fillRow() writes them.
            const uint16_t extra = EXTRASAMPLE_UNASSALPHA;
            set(TIFFTAG_EXTRASAMPLES, 1, &extra);
        }
        if (kind == palette) setColorMap();
        if (compression == COMPRESSION_LZW || compression == COMPRESSION_DEFLATE) {
            // The predictor stores differences between neighbouring samples, which needs at least
            // 8 bits. The reader reports it with the same flag, so the setting survives loading
            // and saving.
            const bool forPhotographs = settings.flags & tagKxlFormatInfo::interlaced && pixels->bitsPerPixel >= 8;
            set(TIFFTAG_PREDICTOR, forPhotographs ? PREDICTOR_HORIZONTAL : PREDICTOR_NONE);
        }
        if (compression == COMPRESSION_JPEG) {
            set(TIFFTAG_JPEGQUALITY, int(settings.quality));
            set(TIFFTAG_JPEGCOLORMODE, JPEGCOLORMODE_RGB);
        }
        set(TIFFTAG_ROWSPERSTRIP, TIFFDefaultStripSize(tiff, uint32_t(-1)));
    }

    void setOrigin(const KblImageRecord& image) const {
        set(TIFFTAG_SOFTWARE, "Kavex Bitmap Library 32");
        const auto camera = cameraDataOf(image);
        // Camera data without a date taken also prevents the date of saving from being stored.
        // Pictures without camera data do get one.
        if (camera && !knowsDateTaken(*camera)) return; // as for setDateOfChange()
        const SYSTEMTIME now = GetLocalTime();
        set(TIFFTAG_DATETIME, fmt::format("{:04}:{:02}:{:02} {:02}:{:02}:{:02}", now.wYear, now.wMonth, now.wDay,
                                          now.wHour, now.wMinute, now.wSecond)
                                  .c_str());
    }

    void setColorMap() const {
        // Starts with zeros, so entries beyond the colours of the image are black. libtiff reads
        // as many entries as the bit depth allows, 256 for 8 bits.
        std::array<std::array<uint16_t, 256>, 3> map{};
        for (size_t i = 0; i < pixels->colors.size(); ++i) {
            const RGBQUAD& color = pixels->colors[i];
            // Spreads 8 bits over the full range of 16: 255 * 257 = 65535 and 128 * 257 = 32896.
            map[0][i] = uint16_t(color.rgbRed * 257);
            map[1][i] = uint16_t(color.rgbGreen * 257);
            map[2][i] = uint16_t(color.rgbBlue * 257);
        }
        set(TIFFTAG_COLORMAP, map[0].data(), map[1].data(), map[2].data());
    }

    void setResolution(const Resolution& resolution) const {
        // Written as a negation so that values that aren't numbers are refused as well. The page
        // then has no resolution at all.
        if (!(resolution.x > 0 && resolution.y > 0) || resolution.unit == Resolution::none) return;
        const bool metres = resolution.unit == Resolution::metre;
        // Metres become whole numbers per centimetre: 11811 / 100 + 0.5 = 118.61, cut to 118.
        // Other units are stored unchanged.
        const auto stored = [&](double value) { return metres ? double(int64_t(value / 100 + 0.5)) : value; };
        set(TIFFTAG_RESOLUTIONUNIT, resolution.unit == Resolution::inch ? RESUNIT_INCH : RESUNIT_CENTIMETER);
        set(TIFFTAG_XRESOLUTION, stored(resolution.x));
        set(TIFFTAG_YRESOLUTION, stored(resolution.y));
    }

    void setProfile(const KblImageRecord& image) const {
        // Names of colour spaces as in ICC profiles, which have four characters, hence the spaces
        // at the end. The order is that of Kind.
        static constexpr std::string_view spaces[] = {"GRAY", "GRAY", "RGB ", "RGB ", "CMYK"};
        const auto profile = keptProfile(image, spaces[kind]);
        if (!profile.empty()) set(TIFFTAG_ICCPROFILE, uint32_t(profile.size()), profile.data());
    }

    // Pixels are blue, green, red in memory, but red, green, blue in the file. Used only for pages
    // with several samples.
    void fillRow(int y, const uint8_t* in, uint8_t* out) const {
        const uint8_t* opacity = alpha ? alpha->row(y) : nullptr;
        for (int x = 0; x < pixels->width; ++x, in += 3) {
            if (kind == inks) {
                // Red 200, green 100, blue 50 gives light 200, so cyan 0, magenta 100, yellow 150
                // and black 55. The brightest channel gets no ink of its own.
                const int light = std::max({in[0], in[1], in[2]}); // the rest becomes black ink
                for (int i = 2; i >= 0; --i)
                    *out++ = uint8_t(light - in[i]);
                *out++ = uint8_t(255 - light);
            } else {
                *out++ = in[2];
                *out++ = in[1];
                *out++ = in[0];
                if (opacity) *out++ = opacity[x];
            }
        }
    }

    const TiffHandle& tiff;
    // Members are initialised in the order of declaration, and each needs those before it:
    // `pixels` depends on `alpha`, `kind` on `pixels`, and `samples` on `alpha` and `kind`. Don't
    // reorder them.
    const Pixels alpha, pixels;
    const Kind kind;
    const int samples;
};

void writePage(const TiffHandle& tiff, HIMAGE page, const tagKxlFormatInfo& settings, const Transfer& transfer) {
    const ReadLock reading(page);
    if (!reading) throw KxlError::badArgument;
    TiffPageWriter(tiff, reading, settings).writeRows(transfer);
}

// The Exif data for a picture that is saved as it is displayed.
CImageExifData exifForFile(const CImageExifData& exif, const PixelMemory& pixels, bool compressed) {
    // A copy, since saving must not change the data of the image itself.
    CImageExifData own = exif;
    own.standUpright();
    own.blankMakersPictures();
    // Adds a tag only if it is missing, so what the camera stored is kept.
    const auto add = [&](ExifTagEntry entry) {
        if (!own.FindExifTag(entry.tag)) own.SetExifTag(std::move(entry));
    };
    add(ExifTagEntry::number(40961, ExifType::shortNumber, 0xFFFF)); // uncalibrated colour space
    // Unlike add(), this replaces existing sizes, which may be those of the picture before it was
    // cut or scaled. Uncompressed files get them only if the tags were there already.
    for (const auto& [tag, size] : {std::pair{40962, pixels.width}, std::pair{40963, pixels.height}})
        if (compressed || own.FindExifTag(tag))
            own.SetExifTag(ExifTagEntry::number(tag, ExifType::longNumber, uint32_t(size)));
    // Order of the channels: red, green, blue.
    if (compressed) add(ExifTagEntry::bytes(37121, std::string_view("\4\5\6\0", 4)));
    return own;
}

dsDoubleList<ExifTagEntry> textsOf(const KblImageRecord& image) {
    dsDoubleList<ExifTagEntry> texts;
    const auto add = [&](uint32_t tag, std::vector<uint8_t> data) {
        // The packet is given the current size of the picture before it is stored.
        if (tag == packetTag) renewPacket(data, {image.pixels->width, image.pixels->height});
        // Thumbnails in these blocks could still show the picture as it was before changes.
        if (tag == resourcesTag || tag == recordsTag) dropThumbnails(data);
        // Blocks that are missing, or empty after this treatment, are left out.
        if (!data.empty()) texts.push_back({uint16_t(tag), ExifType::byte, std::move(data)});
    };
    ForeignTexts others = textsFromOtherFormat(image, tiffFormat);
    add(packetTag, std::move(others.packet));
    add(recordsTag, std::move(others.records));
    // Tags of special data have their meaning only within their own format, so blocks from other
    // formats are not copied here. What can be kept of those has been added above.
    if (!image.specialData || image.specialData->format != tiffFormat) return texts;
    for (const tagSpecialDataBlock& block : image.specialData->all()) {
        const auto* data = static_cast<const uint8_t*>(block.data);
        // The profile is already stored by setProfile(), which also checks it against the colours
        // that are written.
        if (block.tag != profileTag) add(block.tag, {data, data + block.size});
    }
    return texts;
}

class TiffWriter final : public StreamWriter {
public:
    void write(ByteStream& to, HIMAGE image, const tagKxlFormatInfo& settings,
               const Transfer& transfer) const override {
        const ReadLock first(image);
        if (!first) throw KxlError::badArgument;
        // These handles don't own the pages. They stay valid because `first` keeps the image
        // locked until the end.
        const std::vector<HIMAGE> further = furtherPages(*first);
        TiffHandle tiff(to, TiffHandle::write);
        writePage(tiff, image, settings, transfer);
        for (const HIMAGE page : further) {
            // Closes the page written so far and begins the next one, so it stands between pages
            // and not after the last.
            if (!TIFFWriteDirectory(tiff)) throw KxlError::write;
            writePage(tiff, page, settings, transfer);
        }
        // The texts are added to the finished file without libtiff, so everything must be in the
        // stream by now.
        tiff.finish();
        // Each call returns the place of the next page, so the pages must come in the same order
        // as they were written.
        uint64_t place = addTexts(to, first, settings, firstTiffPage);
        for (const HIMAGE page : further)
            place = addTexts(to, ReadLock(page), settings, place);
    }

private:
    // Leaves out reduced copies of other pages, since they would still show what was changed or cut away there.
    static std::vector<HIMAGE> furtherPages(const KblImageRecord& image) {
        std::vector<HIMAGE> pages;
        for (const OwnedImage& page : image.pages)
            if (!(ReadLock(page.get())->format.flags & reducedCopy)) pages.push_back(page.get());
        return pages;
    }

    static uint64_t addTexts(ByteStream& to, const ReadLock& page, const tagKxlFormatInfo& settings, uint64_t place) {
        to.seek(0);
        const bool compressed = settings.options != tagKxlFormatInfo::plain;
        const auto exif = cameraDataOf(*page);
        // Called even without camera data, with an empty set, because the texts still have to be
        // added and the result leads to the next page.
        return addExifToTiff(to, exif ? exifForFile(*exif, page.pixels(), compressed) : CImageExifData(),
                             textsOf(*page), place);
    }
};
const TiffWriter writer;
} // namespace

// The object lives as long as the program, so tiffCodec() can keep its address.
const StreamWriter& tiffWriter() { return writer; }
