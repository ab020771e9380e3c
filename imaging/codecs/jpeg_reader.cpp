// Reads JPEG files with their markers and Exif data. Previews are decoded at a half to an eighth of the size.
#include <algorithm>
#include <cstring>

#include "KXL5Res_formats_ids.h"
#include "imaging/codecs/codecs.h"
#include "imaging/codecs/exif_thumbnail.h"
#include "imaging/codecs/jpeg_bands.h"
#include "imaging/codecs/jpeg_rows.h"
#include "imaging/core/exif_data.h"
#include "imaging/core/formats.h"
#include "imaging/core/palettes.h"
#include "imaging/core/special_data.h"
#include "imaging/core/texts.h"

using namespace KXL5Res_ids;

namespace {
using Bytes = std::span<const uint8_t>;

Bytes dataOf(const jpeg_marker_struct& marker) { return {marker.data, marker.data_length}; }

bool starts(Bytes data, std::string_view text) {
    return data.size() > text.size() && data[text.size()] == 0 &&
           std::equal(text.begin(), text.end(), data.begin(), [](char a, uint8_t b) { return a == (b & ~0x20); });
}

bool isExif(const jpeg_marker_struct& marker) {
    return marker.marker == JPEG_APP0 + 1 && starts(dataOf(marker), "EXIF");
}

// Searches all markers, since some cameras write XMP and other data before the Exif data.
Bytes exifBlock(const jpeg_decompress_struct& info) {
    for (auto* marker = info.marker_list; marker; marker = marker->next)
        if (isExif(*marker)) return dataOf(*marker);
    return {};
}

// Keeps the markers that the writer doesn't create itself. Omits Adobe markers, which describe the colour space of the
// old file, and indexes of appended pictures, which the new file doesn't contain.
void keepMarkers(const jpeg_decompress_struct& info, KblImageRecord& image) {
    for (auto* marker = info.marker_list; marker; marker = marker->next) {
        const Bytes data = dataOf(*marker);
        const bool made =
            (marker->marker == JPEG_APP0 && starts(data, "JFIF")) || isExif(*marker) ||
            (marker->marker == JPEG_APP0 + 14 && data.size() >= 5 && std::memcmp(data.data(), "Adobe", 5) == 0);
        const bool isIndex = marker->marker == pictureIndexMarker && starts(data, "MPF");
        if (!made && !isIndex) keepSpecialData(image, 90, marker->marker, data);
    }
}

int colorModeOf(J_COLOR_SPACE space) {
    switch (space) {
    case JCS_UNKNOWN: return tagKxlFormatInfo::unknownColors;
    case JCS_GRAYSCALE: return tagKxlFormatInfo::grey;
    case JCS_CMYK: return tagKxlFormatInfo::cmyk;
    case JCS_YCbCr:
    case JCS_YCCK: return tagKxlFormatInfo::yCbCr;
    default: return tagKxlFormatInfo::rgb;
    }
}

// If the data are damaged, the rows before the damage are kept. Returns true if the decoder has reached the end.
bool decodeInTurn(JpegDecoder& jpeg, PixelMemory& pixels, const Transfer& transfer) {
    const KxlError error = errorOf([&] {
        for (int y = 0; y < pixels.height; y += 8) {
            const int bottom = std::min(y + 8, pixels.height);
            decodeRows(jpeg, pixels, y, bottom);
            transfer.report(bottom, pixels.height);
        }
    });
    const int done = int(jpeg.info.output_scanline);
    if (error != KxlError::none && (error != KxlError::damaged || done == 0)) throw error;
    constexpr int missing = 128; // the grey that the library uses for missing data
    for (int y = done; y < pixels.height; ++y)
        std::memset(pixels.row(y), missing, pixels.rowBytes);
    return error == KxlError::none;
}

OwnedImage decode(JpegDecoder& jpeg, bool markers, const Transfer& transfer) {
    jpeg_decompress_struct& info = jpeg.info;
    const int components = info.num_components;
    if (components != 1 && components != 3 && components != 4) throw KxlError::unsupported;
    const Pixels pixels = newPixels(info.output_width, info.output_height, components == 1 ? 8 : 24);
    if (components == 1) setGreyRamp(*pixels);
    jpeg.errors.run([&] { jpeg_start_decompress(&info); });
    const bool endAhead = !decodeInBands(jpeg, *pixels, transfer) && decodeInTurn(jpeg, *pixels, transfer);
    OwnedImage image = createImage(pixels);
    if (markers) keepMarkers(info, *WriteLock(image.get()));
    if (endAhead) errorOf([&] { jpeg.finish(); });
    return image;
}

// Cameras add black bars to their 4:3 thumbnails. If there is a picture inside these bars, the thumbnail is outdated:
// it was created before the photograph was cropped or rotated.
bool isBlack(const PixelMemory& pixels, int left, int top, int right, int bottom) {
    for (int y = top; y < bottom; ++y)
        for (int x = left * 3; x < right * 3; ++x)
            if (pixels.row(y)[x] > 48) return false;
    return true;
}

OwnedImage withoutBars(OwnedImage thumbnail, int width, int height) {
    ReadLock reading(thumbnail.get());
    const PixelMemory& pixels = reading.pixels();
    const int fullWidth = pixels.width, fullHeight = pixels.height;
    if (pixels.bitsPerPixel != 24) return thumbnail;
    const int newWidth = std::clamp(int(int64_t(fullHeight) * width / height), 1, fullWidth);
    const int newHeight = std::clamp(int(int64_t(fullWidth) * height / width), 1, fullHeight);
    if (fullWidth - newWidth < 2 && fullHeight - newHeight < 2) return thumbnail;
    const int left = (fullWidth - newWidth) / 2, top = (fullHeight - newHeight) / 2;
    // Rows and columns next to the picture may already contain some of it.
    const bool bars = isBlack(pixels, 0, 0, fullWidth, top - 1) && isBlack(pixels, 0, 0, left - 1, fullHeight) &&
                      isBlack(pixels, 0, top + newHeight + 1, fullWidth, fullHeight) &&
                      isBlack(pixels, left + newWidth + 1, 0, fullWidth, fullHeight);
    if (!bars) return {};
    const Pixels cut = newPixels(newWidth, newHeight, 24);
    for (int y = 0; y < newHeight; ++y)
        std::memcpy(cut->row(y), pixels.row(top + y) + left * 3, size_t(newWidth) * 3);
    return createImage(cut);
}

// Files from damaged disks often end in pixels, zeros or text, and their thumbnail would still show all of the
// photograph. Only the end is read, since photographs are large: pixels contain no markers but restarts, while intact
// files have at least an end marker there. The few that don't, since zeros or a film follow the picture, only take
// longer.
bool isCutOff(JpegDecoder& jpeg) {
    constexpr uint64_t last = 4 << 10;
    ByteStream& from = jpeg.stream();
    const uint64_t place = from.position(), size = from.size();
    from.seek(std::max(jpeg.position(), size - std::min(size, last)));
    const std::vector<uint8_t> end = from.readBlock(last);
    from.seek(place);
    const auto isMarker = [](uint8_t first, uint8_t second) {
        return first == 0xFF && second != 0 && second != 0xFF && (second < JPEG_RST0 || second > JPEG_RST0 + 7);
    };
    return std::ranges::adjacent_find(end, isMarker) == end.end();
}

class JpegReader final : public RowCodec, public StreamReader {
public:
    void readInfo(ByteStream& from, KblCodecHeader& header) const override;
    void read(ByteStream& from, KblLoadRequest& request, const Transfer& transfer) const override;

private:
    static void describe(const jpeg_decompress_struct& info, KblLoadRequest& request);
    OwnedImage thumbnail(const jpeg_decompress_struct& info, int width, int height, const Transfer& transfer) const;
};

void JpegReader::readInfo(ByteStream& from, KblCodecHeader& header) const {
    const Transfer transfer(Transfer::load);
    from.seek(0);
    JpegDecoder jpeg(from, transfer);
    jpeg.readHeader();
    const jpeg_decompress_struct& info = jpeg.info;
    header.width = int(info.image_width);
    header.height = int(info.image_height);
    header.bpp = info.num_components >= 3 ? 24 : 8;
    header.fileSize = from.size();
    const int x = info.X_density, y = info.Y_density;
    const auto dpi = [&](int density) { return info.density_unit == 2 ? int(density * 2.54 + 0.5) : density; };
    if (info.density_unit != 0 || (x > 1 && y > 1)) {
        header.xDpi = dpi(x);
        header.yDpi = dpi(y);
    }
    switch (info.jpeg_color_space) {
    case JCS_GRAYSCALE: header.description = resourceText(HeldJpegCompressionGrey); break;
    case JCS_RGB: header.description = resourceText(HeldJpegCompressionRgb); break;
    case JCS_YCbCr: header.description = resourceText(HeldJpegCompressionYcbcr); break;
    case JCS_CMYK: header.description = resourceText(HeldJpegCompressionCmyk); break;
    case JCS_YCCK: header.description = resourceText(HeldJpegCompressionYcck); break;
    default: header.description = resourceText(JpegOfOtherColours);
    }
}

void JpegReader::describe(const jpeg_decompress_struct& info, KblLoadRequest& request) {
    request.format = jpegFormat;
    request.options = tagKxlFormatInfo::jpeg;
    request.quality = 0; // not stored in the file, so saving uses the default
    request.colorMode = colorModeOf(info.jpeg_color_space);
    if (info.progressive_mode) request.formatFlags |= tagKxlFormatInfo::progressive;
    request.width = int(info.image_width);
    request.height = int(info.image_height);
    request.resolution = {info.density_unit, double(info.X_density), double(info.Y_density)};
    request.bpp = info.num_components == 1 ? 8 : 24;
    request.count = 1;
    request.wholeBlocks = info.image_width % unsigned(8 * info.max_h_samp_factor) == 0 &&
                          info.image_height % unsigned(8 * info.max_v_samp_factor) == 0;
}

// Returns the thumbnail if it is large enough for the preview in one direction.
OwnedImage JpegReader::thumbnail(const jpeg_decompress_struct& info, int width, int height,
                                 const Transfer& transfer) const {
    const Bytes file = exifThumbnail(exifBlock(info));
    if (file.empty()) return {};
    MemoryStream stream(file);
    KblLoadRequest request;
    request.request = requestImage | requestPreview | requestDecoded;
    request.width = width;
    request.height = height;
    errorOf([&] { read(stream, request, transfer); });
    if (!request.image) return {};
    OwnedImage image = withoutBars(std::move(request.image), int(info.image_width), int(info.image_height));
    if (!image) return {};
    const ReadLock reading(image.get());
    const bool large = reading.pixels().width >= width || reading.pixels().height >= height;
    return large ? std::move(image) : OwnedImage();
}

void JpegReader::read(ByteStream& from, KblLoadRequest& request, const Transfer& transfer) const {
    const bool preview = request.wants(requestPreview);
    const int width = std::max(request.width, 1), height = std::max(request.height, 1);
    from.seek(0);
    JpegDecoder jpeg(from, transfer);
    jpeg_decompress_struct& info = jpeg.info;
    jpeg.saveMarkers(request.wants(requestExif) || (preview && !request.wants(requestDecoded)),
                     request.wants(requestMarkers));
    jpeg.readHeader();
    describe(info, request);
    if (request.wants(requestExif)) request.exif = parseExifBlock(exifBlock(info));
    if (!request.wants(requestImage)) return;

    if (preview && !request.wants(requestDecoded)) request.image = thumbnail(info, width, height, transfer);
    if (request.image && !isCutOff(jpeg)) return;
    const double ratio = preview ? std::min(double(info.image_width) / width, double(info.image_height) / height) : 1;
    int part = ratio > 8 ? 8 : ratio > 4 ? 4 : ratio > 2 ? 2 : 1;
    while (preview && part < 8 && std::max(info.image_width, info.image_height) > JDIMENSION(maxSide * part))
        part *= 2; // a panorama that exceeds the maximum size is loaded at a reduced size
    setOutput(info, part);
    jpeg.errors.run([&] { jpeg_calc_output_dimensions(&info); });
    request.image = decode(jpeg, request.wants(requestMarkers), transfer);
    // The decoder takes zeros for pixels, and then misses only the end marker. That counts for previews alone, since
    // some whole photographs lack it, too.
    const bool mustEnd = preview && !request.wants(requestDecoded);
    if (jpeg.errors.lostData || (mustEnd && jpeg.errors.lacksEnd)) request.formatFlags |= tagKxlFormatInfo::incomplete;
}

const JpegReader reader;
} // namespace

FormatCodec jpegCodec() {
    return {.id = jpegFormat,
            .names = {{".jpg", FormatJpegPicture}, {".jpeg", FormatJpegLongEnding}},
            .abilities = {.colors = PictureAbilities::greys | PictureAbilities::trueColors,
                          .saved = true,
                          .options = {0, 0, 0, 0x10},
                          .usualOption = 0x10},
            .recognises = [](const FirstBytes& bytes) { return startsWith(bytes, "\xFF\xD8\xFF"); },
            .rows = &reader,
            .reader = &reader,
            .writer = &jpegWriter()};
}
