// Writes JPEG files. Exif data come first, like in files from cameras, then the JFIF header, then the markers from the
// original file.
#include <algorithm>

#include "imaging/codecs/codecs.h"
#include "imaging/codecs/color_profile.h"
#include "imaging/codecs/foreign_texts.h"
#include "imaging/codecs/jpeg_coding.h"
#include "imaging/codecs/jpeg_library.h"
#include "imaging/codecs/old_thumbnails.h"
#include "imaging/core/exif_data.h"
#include "imaging/core/formats.h"
#include "imaging/core/special_data.h"
#include "imaging/core/true_color.h"
#include "platform/base/bytes.h"

namespace {
// Leaves the library's default density alone without a unit or without positive values. The file
// can state dots per inch (1) or per centimetre (2), so values per metre are scaled by 0.01: 11811
// becomes 118. The upper limit keeps large values from wrapping round in the 16-bit fields.
void setResolution(jpeg_compress_struct& info, const Resolution& resolution) {
    if (!(resolution.x > 0 && resolution.y > 0) || resolution.unit == Resolution::none) return;
    const double scale = resolution.unit == Resolution::metre ? 0.01 : 1;
    const auto density = [&](double value) { return UINT16(std::min(value * scale + 0.5, 65535.0)); };
    info.density_unit = resolution.unit == Resolution::inch ? 1 : 2;
    info.X_density = density(resolution.x);
    info.Y_density = density(resolution.y);
}

// The order matters: jpeg_set_defaults() derives its choices from in_color_space and overwrites
// density, sampling, tables and scan settings, so these must be set after it and before
// jpeg_start_compress().
void configure(JpegEncoder& jpeg, const PixelMemory& pixels, const Resolution& resolution,
               const tagKxlFormatInfo& settings, const JpegCoding* coding) {
    jpeg_compress_struct& info = jpeg.info;
    const bool grey = settings.colorMode == settings.greyFromWhite || settings.colorMode == settings.grey;
    info.image_width = JDIMENSION(pixels.width);
    info.image_height = JDIMENSION(pixels.height);
    info.input_components = grey ? 1 : 3;
    info.in_color_space = grey ? JCS_GRAYSCALE : JCS_EXT_BGR;
    jpeg.errors.run([&] { jpeg_set_defaults(&info); });
    setResolution(info, resolution);
    // Value 0 keeps the library's default, which halves the colours in both directions. Values 1
    // and 2 halve them only across or only down, and 3 keeps them in full size.
    if (const int sampling = settings.subsampling & 3; sampling != 0 && !grey) {
        info.comp_info[0].h_samp_factor = sampling == 1 ? 2 : 1;
        info.comp_info[0].v_samp_factor = sampling == 2 ? 2 : 1;
    }
    info.optimize_coding = settings.flags & tagKxlFormatInfo::optimized ? TRUE : FALSE;
    const int quality = std::clamp(int(settings.quality), 2, 100);
    // jpeg_set_quality() fills tables 0 and 1, so the tables from coding must follow it or they
    // would be lost. Scale 100 takes their steps unchanged, and FALSE lets steps above 255
    // through.
    jpeg.errors.run([&] {
        if (settings.flags & tagKxlFormatInfo::progressive) jpeg_simple_progression(&info);
        jpeg_set_quality(&info, quality, TRUE);
        if (!coding) return;
        jpeg_add_quant_table(&info, 0, coding->light.data(), 100, FALSE);
        jpeg_add_quant_table(&info, 1, coding->colors.data(), 100, FALSE);
    });
    if (coding && !grey) {
        info.comp_info[0].h_samp_factor = coding->across;
        info.comp_info[0].v_samp_factor = coding->down;
    }
}

// A segment's 16-bit length includes its own two bytes, which leaves 65533 for data. Longer
// profiles are split, and each part carries its number, counted from 1, and the total, in one byte
// each. An empty profile gives count 0 and writes nothing.
void writeProfile(JpegEncoder& jpeg, std::span<const uint8_t> profile) {
    constexpr size_t partSize = 65533 - profilePartHead;
    const size_t count = (profile.size() + partSize - 1) / partSize;
    if (count > 255) return; // too large for JPEG files
    for (size_t i = 0; i < count; ++i) {
        const auto part = profile.subspan(i * partSize, std::min(partSize, profile.size() - i * partSize));
        std::vector<uint8_t> data(profilePartMark.begin(), profilePartMark.end());
        data.insert(data.end(), {uint8_t(i + 1), uint8_t(count)});
        data.insert(data.end(), part.begin(), part.end());
        jpeg.writeMarker(profileMarker, data.data(), data.size());
    }
}

// Works in two passes, because thumbnails can be spread over several markers: dropOldThumbnails()
// must see all of them before the first is written. It changes copies, so the image keeps its own
// blocks. Profiles are skipped, as writeProfile() deals with them.
void writeKeptMarkers(JpegEncoder& jpeg, const SpecialDataSection& section, Behind behind, Originals originals) {
    const SIZE size{int(jpeg.info.image_width), int(jpeg.info.image_height)};
    std::vector<JpegMarker> markers;
    for (const tagSpecialDataBlock& block : section.all()) {
        if (!block.data || block.size == 0 || isProfile(section, block)) continue;
        const auto* const begin = static_cast<const uint8_t*>(block.data);
        std::vector<uint8_t> data(begin, begin + block.size);
        if (!holdsAny(behind, Behind::pictures) && asText(data).starts_with(lightMapMark)) continue;
        if (block.tag == packetMarker) renewPacket(data, size, behind, originals);
        markers.push_back({int(block.tag), std::move(data)});
    }
    dropOldThumbnails(markers, originals);
    for (const JpegMarker& marker : markers)
        jpeg.writeMarker(marker.code, marker.data.data(), marker.data.size());
}

// Takes the texts by value, since a packet that doesn't fit into one segment together with its
// mark loses its history here. If it is still too large, write() leaves it out.
void writeForeignTexts(JpegEncoder& jpeg, ForeignTexts texts) {
    constexpr size_t mostBytes = 65533;
    if (texts.packet.size() > mostBytes - packetMark.size()) dropHistory(texts.packet);
    const auto write = [&](int marker, std::string_view mark, const std::vector<uint8_t>& text) {
        if (text.empty() || text.size() > mostBytes - mark.size()) return; // too large for a segment
        std::vector<uint8_t> data(mark.begin(), mark.end());
        data.insert(data.end(), text.begin(), text.end());
        jpeg.writeMarker(marker, data.data(), data.size());
    };
    write(packetMarker, packetMark, texts.packet);
    if (!texts.records.empty()) write(recordsMarker, recordsMark, resourceOf(texts.records));
}

// jpeg_start_compress() writes the start of the file at once, together with a JFIF header if
// write_JFIF_header is set. The flag is therefore cleared first and its old value kept, so that
// the header can follow the Exif data. The library accepts markers only between this call and the
// first row.
void writeMarkers(JpegEncoder& jpeg, HIMAGE image, const KblImageRecord& record, uint32_t flags, Behind behind) {
    jpeg_compress_struct& info = jpeg.info;
    const bool jfif = std::exchange(info.write_JFIF_header, FALSE);
    jpeg.errors.run([&] { jpeg_start_compress(&info, TRUE); });
    if (const auto own = cameraDataOf(record)) {
        const int width = int(info.image_width), height = int(info.image_height);
        const auto exif = exifOfPicture(*own, width, height);
        exif->standUpright();
        exif->blankMakersPictures();
        if (!(flags & tagKxlFormatInfo::samePicture)) setDateOfChange(*exif);
        const auto block = buildExifOfNewFile(*exif, width, height, image);
        if (!block.empty()) jpeg.writeMarker(JPEG_APP0 + 1, block.data(), block.size());
    }
    if (jfif) {
        // Densities are stored with the high byte first: 300 becomes 1 and 44. The header names
        // version 1.1 and ends with a thumbnail size of 0 x 0.
        const uint8_t x[] = {uint8_t(info.X_density >> 8), uint8_t(info.X_density)};
        const uint8_t y[] = {uint8_t(info.Y_density >> 8), uint8_t(info.Y_density)};
        const uint8_t header[] = {'J', 'F', 'I', 'F', 0, 1, 1, info.density_unit, x[0], x[1], y[0], y[1], 0, 0};
        jpeg.writeMarker(JPEG_APP0, header, sizeof header);
    }
    writeProfile(jpeg, keptProfile(record, info.num_components == 1 ? "GRAY" : "RGB "));
    if (record.specialData && record.specialData->format == jpegFormat)
        writeKeptMarkers(jpeg, *record.specialData, behind,
                         flags & tagKxlFormatInfo::samePicture ? Originals::stay : Originals::go);
    writeForeignTexts(jpeg, textsFromOtherFormat(record, jpegFormat));
}

// Expects blue, green, red. The weights add up to 100, so white stays 255; the division rounds
// down, and pure red gives 30 * 255 / 100 = 76.
void greyRow(const uint8_t* colors, uint8_t* out, int width) {
    for (int x = 0; x < width; ++x, colors += 3)
        out[x] = uint8_t((11 * colors[0] + 59 * colors[1] + 30 * colors[2]) / 100);
}

// If possible, passes the rows to the library without copying them.
void writeRows(JpegEncoder& jpeg, const PixelMemory& pixels, const Transfer& transfer) {
    jpeg_compress_struct& info = jpeg.info;
    // Only 24-bit rows for a colour file already have the layout that configure() announced.
    // Others go through colors, and for grey files on to levels, one row at a time.
    const bool grey = info.input_components == 1, ready = pixels.bitsPerPixel == 24 && !grey;
    std::vector<uint8_t> colors(ready ? 0 : size_t(pixels.width) * 3), levels(grey ? size_t(pixels.width) : 0);
    while (info.next_scanline < info.image_height) {
        const int y = int(info.next_scanline);
        JSAMPROW rows[16];
        // jpeg_write_scanlines() advances next_scanline, which ends the loop. With 20 ready rows,
        // the first call gets 16 and the second 4.
        const int count = ready ? std::min(16, pixels.height - y) : 1;
        for (int i = 0; i < count; ++i)
            rows[i] = const_cast<JSAMPROW>(pixels.row(y + i));
        if (!ready) {
            trueColorRow(pixels, pixels.row(y), colors.data());
            if (grey) greyRow(colors.data(), levels.data(), pixels.width);
            rows[0] = grey ? levels.data() : colors.data();
        }
        transfer.report(y, pixels.height);
        jpeg.errors.run([&] { jpeg_write_scanlines(&info, rows, JDIMENSION(count)); });
    }
}

void writePicture(ByteStream& to, HIMAGE image, const tagKxlFormatInfo& settings, const JpegCoding* coding,
                  const Transfer& transfer, Behind behind) {
    const ReadLock reading(image);
    if (!reading) throw KxlError::badArgument;
    const Pixels opaque = opaquePixels(reading);
    const PixelMemory& pixels = *opaque;
    JpegEncoder jpeg(to);
    configure(jpeg, pixels, reading->resolution, settings, coding);
    writeMarkers(jpeg, image, *reading, settings.flags, behind);
    writeRows(jpeg, pixels, transfer);
    jpeg.errors.run([&] { jpeg_finish_compress(&jpeg.info); });
}

class JpegWriter final : public StreamWriter {
public:
    void write(ByteStream& to, HIMAGE image, const tagKxlFormatInfo& settings,
               const Transfer& transfer) const override {
        writePicture(to, image, settings, nullptr, transfer, Behind::nothing);
    }
};
const JpegWriter writer;
} // namespace

// Fits the coding to a picture whose rows and columns change places. As column stays below row,
// each pair of steps, such as 8 and 1, is swapped once and not swapped back.
void JpegCoding::exchange() {
    std::swap(across, down);
    for (auto* steps : {&light, &colors})
        for (size_t row = 0; row < 8; ++row)
            for (size_t column = 0; column < row; ++column)
                std::swap((*steps)[row * 8 + column], (*steps)[column * 8 + row]);
}

// Reads the header without decoding pixels, so that writeJpeg() can use the same steps. In grey
// files, component 0 also stands in for the colours: both tables are equal and both factors are 1.
JpegCoding readJpegCoding(ByteStream& from) {
    const Transfer transfer(Transfer::load);
    from.seek(0);
    JpegDecoder jpeg(from, transfer);
    jpeg.readHeader();
    const jpeg_decompress_struct& info = jpeg.info;
    const auto stepsOf = [&](int component) {
        std::array<unsigned, 64> steps;
        const JQUANT_TBL* table = info.quant_tbl_ptrs[info.comp_info[component].quant_tbl_no];
        if (!table) throw KxlError::damaged;
        std::copy_n(table->quantval, 64, steps.begin());
        return steps;
    };
    // Largest factor 2 against 1 for the colours gives 2, and 2 against 2 gives 1. Stronger
    // reductions, such as 4 against 1, also become 2.
    const auto factor = [](int largest, int ofColors) { return largest >= 2 * ofColors ? 2 : 1; };
    const jpeg_component_info& colors = info.comp_info[info.num_components > 1 ? 1 : 0];
    return {stepsOf(0), stepsOf(info.num_components > 1 ? 1 : 0), factor(info.max_h_samp_factor, colors.h_samp_factor),
            factor(info.max_v_samp_factor, colors.v_samp_factor)};
}

// Quality and subsampling in settings have no effect here, as configure() replaces them with
// coding; colour mode and flags still count.
void writeJpeg(ByteStream& to, HIMAGE image, const tagKxlFormatInfo& settings, const JpegCoding& coding,
               const Transfer& transfer, Behind behind) {
    writePicture(to, image, settings, &coding, transfer, behind);
}

const StreamWriter& jpegWriter() { return writer; }
