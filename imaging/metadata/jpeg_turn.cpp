/*
 * Turns or copies JPEG pictures by moving blocks of DCT coefficients, so that the picture isn't
 * compressed again. JpegTurning reads the coefficients of the old file into arrays of libjpeg,
 * rearranges them into a second set of arrays and lets the encoder write these. The order in run
 * is fixed: arrays are requested before the coefficients are read, and sizes, sampling factors and
 * tables are changed before the header is written. turnLoss reads only the header and tells
 * beforehand whether edges would be cut off.
 */
#include "imaging/metadata/jpeg_turn.h"

#include "imaging/core/formats.h"

#include <algorithm>
#include <cstring>

#include "imaging/codecs/exif_thumbnail.h"
#include "imaging/codecs/foreign_texts.h"
#include "imaging/codecs/old_thumbnails.h"
#include "imaging/core/codec.h"
#include "imaging/metadata/coefficients.h"
#include "imaging/metadata/turned_exif.h"
#include "imaging/metadata/turned_image.h"

namespace {
// Serves one picture only. Both sets of arrays belong to the memory of the decoder, so the encoder
// has to finish first.
class JpegTurning {
public:
    JpegTurning(ByteStream& from, ByteStream& to, Turn turn)
        : turn(turn)
        , from(from)
        , source(from, transfer)
        , target(to) {}

    void run(TurnedExif exif, Behind behind) {
        // The library keeps markers only if it is told so before it reads the header.
        source.saveMarkers(true, true);
        source.readHeader();
        measure();
        requestSpace();
        readCoefficients();
        turnPlanes();
        writeHeader(exif, behind);
        finish();
    }

    // Saves no markers, so the new file only gets those that the library writes by itself.
    void copyPicture() {
        source.readHeader();
        measure();
        readCoefficients();
        target.errors.run([&] { jpeg_write_coefficients(&out, read); });
        finish();
    }

private:
    void measure();
    void requestSpace();
    void readCoefficients();
    void turnPlanes();
    void writeHeader(TurnedExif exif, Behind behind);
    std::vector<uint8_t> newThumbnail();
    void finish();
    BlockPlane planeOf(jvirt_barray_ptr blocks, int columns, int rows, int rowsAtOnce);

    // Members are initialised in this order: the decoder needs the transfer, and the references
    // below need decoder and encoder.
    const Transfer transfer{Transfer::save};
    const Turn turn;
    ByteStream& from;
    JpegDecoder source;
    JpegEncoder target;
    jpeg_decompress_struct& in = source.info;
    jpeg_compress_struct& out = target.info;

    int unitWidth = 8, unitHeight = 8; // the smallest area that can be moved without decoding, in the new file
    int width = 0, height = 0;         // of the new picture
    jvirt_barray_ptr* read = nullptr;
    jvirt_barray_ptr turned[MAX_COMPONENTS] = {};
    std::vector<BlockPlane> planes; // of the new picture
};

// Rounds down to whole units, but keeps sizes below one unit: 203 becomes 192 for units of 16,
// while 10 stays 10.
int trimmed(int size, int unit) { return size >= unit ? size / unit * unit : size; }
// Rounds up: 203 pixels need 13 units of 16.
int unitsOf(int size, int unit) { return (size + unit - 1) / unit; }

void JpegTurning::measure() {
    const BlockTurn blocks(turn);
    // A single component is stored block by block whatever its sampling factors are, so its unit
    // stays 8 x 8.
    if (in.num_components > 1) {
        unitWidth = 8 * in.max_h_samp_factor;
        unitHeight = 8 * in.max_v_samp_factor;
    }
    width = int(in.image_width);
    height = int(in.image_height);
    if (blocks.exchanged) {
        std::swap(width, height);
        std::swap(unitWidth, unitHeight);
    }
    // Only an axis that runs backwards is cut, because its incomplete unit would move to the
    // beginning, where a file can't have one. A width of 157 becomes 144 for units of 16.
    if (blocks.backwardsX) width = trimmed(width, unitWidth);
    if (blocks.backwardsY) height = trimmed(height, unitHeight);
}

// The library keeps all coefficients in memory. Arrays have to be requested before it reads the file, and are allocated
// all at once.
void JpegTurning::requestSpace() {
    if (turn == Turn::none) return;
    const bool exchanged = isQuarter(turn);
    source.errors.run([&] {
        for (int i = 0; i < in.num_components; ++i) {
            const jpeg_component_info& about = in.comp_info[i];
            // In a quarter turn, the horizontal factor of the new file is the vertical one of the
            // old file.
            const int across = in.num_components == 1 ? 1 : exchanged ? about.v_samp_factor : about.h_samp_factor;
            const int down = in.num_components == 1 ? 1 : exchanged ? about.h_samp_factor : about.v_samp_factor;
            // Incomplete units get space as well: a width of 203 with units of 16 and a factor of
            // 2 needs 26 blocks. The last argument is the number of rows that planeOf may access
            // at once.
            turned[i] = in.mem->request_virt_barray(j_common_ptr(&in), JPOOL_IMAGE, FALSE,
                                                    JDIMENSION(unitsOf(width, unitWidth) * across),
                                                    JDIMENSION(unitsOf(height, unitHeight) * down), JDIMENSION(down));
        }
    });
}

void JpegTurning::readCoefficients() {
    source.errors.run([&] { read = jpeg_read_coefficients(&in); });
    // Keeps the old file, since other tools may be able to recover more of it.
    if (source.errors.lostData) throw KxlError::damaged;
    // Takes over size, sampling factors and quantisation tables. turnPlanes changes these copies,
    // so it has to run later.
    target.errors.run([&] { jpeg_copy_critical_parameters(&in, &out); });
}

// Collects pointers to the rows of an array, so that turnBlocks can reach all blocks directly.
// They stay valid because the arrays aren't moved out of memory.
BlockPlane JpegTurning::planeOf(jvirt_barray_ptr blocks, int columns, int rows, int rowsAtOnce) {
    BlockPlane plane{std::vector<JBLOCKROW>(size_t(rows)), columns};
    JBLOCKROW* to = plane.rows.data();
    source.errors.run([&] {
        for (int y = 0; y < rows; y += rowsAtOnce) {
            // TRUE is needed for the new arrays: they have no content yet, and the library refuses
            // to hand out such rows for reading only.
            JBLOCKARRAY some =
                in.mem->access_virt_barray(j_common_ptr(&in), blocks, JDIMENSION(y), JDIMENSION(rowsAtOnce), TRUE);
            for (int i = 0; i < rowsAtOnce && y + i < rows; ++i)
                to[y + i] = some[i];
        }
    });
    return plane;
}

void JpegTurning::turnPlanes() {
    out.image_width = JDIMENSION(width);
    out.image_height = JDIMENSION(height);
    // Fits the arrays from requestSpace, which have one block per unit for a single component.
    if (in.num_components == 1) out.comp_info[0].h_samp_factor = out.comp_info[0].v_samp_factor = 1;
    if (isQuarter(turn)) {
        for (int i = 0; i < out.num_components; ++i)
            std::swap(out.comp_info[i].h_samp_factor, out.comp_info[i].v_samp_factor);
        std::swap(out.X_density, out.Y_density);
        // Blocks are transposed, so each divisor has to follow its coefficient. The condition
        // visits each pair once: 1 is exchanged with 8, but 8 not with 1 again. Going through the
        // tables instead of the components avoids turning a shared table twice.
        for (JQUANT_TBL* table : out.quant_tbl_ptrs)
            for (int i = 0; table && i < 64; ++i)
                if (i / 8 < i % 8) std::swap(table->quantval[i], table->quantval[i % 8 * 8 + i / 8]);
    }
    for (int i = 0; turn != Turn::none && i < in.num_components; ++i) {
        const jpeg_component_info &before = in.comp_info[i], &about = out.comp_info[i];
        const int across = about.h_samp_factor, down = about.v_samp_factor;
        // The library fills up its arrays to whole units: 5 blocks with a factor of 2 become 6.
        const int columns = unitsOf(int(before.width_in_blocks), before.h_samp_factor) * before.h_samp_factor;
        const int rows = unitsOf(int(before.height_in_blocks), before.v_samp_factor) * before.v_samp_factor;
        const BlockPlane old = planeOf(read[i], columns, rows, before.v_samp_factor);
        planes.push_back(
            planeOf(turned[i], unitsOf(width, unitWidth) * across, unitsOf(height, unitHeight) * down, down));
        // Passes the number of blocks in complete units, which can be smaller than the plane: 24
        // of 26 columns for a width of 203, units of 16 and a factor of 2.
        turnBlocks(old, planes.back(), BlockTurn(turn), width / unitWidth * across, height / unitHeight * down);
    }
}

bool starts(const jpeg_marker_struct& marker, int code, std::string_view text) {
    return marker.marker == code && marker.data_length >= text.size() &&
           std::memcmp(marker.data, text.data(), text.size()) == 0;
}

constexpr std::string_view headerMark("JFIF\0", 5);

// Swaps the horizontal and vertical resolution in a JFIF header.
void exchangeDensities(std::vector<uint8_t>& header) {
    // The mark takes 5 bytes, the version 2 and the unit 1, so the two densities of 2 bytes each
    // begin at 8 and 10.
    constexpr size_t across = 8, down = 10;
    if (header.size() >= down + 2) std::swap_ranges(&header[across], &header[down], &header[down]);
}

void JpegTurning::writeHeader(TurnedExif exif, Behind behind) {
    const jpeg_marker_struct* exifMarker = in.marker_list;
    while (exifMarker && !starts(*exifMarker, 0xE1, std::string_view("Exif\0\0", 6)))
        exifMarker = exifMarker->next;
    if (exifMarker) out.write_JFIF_header = FALSE; // the original JFIF header is written after the Exif data
    // Writes the beginning of the file. The library accepts other markers only between this call
    // and jpeg_finish_compress.
    target.errors.run([&] { jpeg_write_coefficients(&out, turn == Turn::none ? read : turned); });
    std::vector<JpegMarker> markers;
    for (const auto* marker = in.marker_list; marker; marker = marker->next) {
        const std::span<const uint8_t> data(marker->data, marker->data_length);
        if (marker == exifMarker) {
            TurnedPicture picture{width, height, exif == TurnedExif::upright, isQuarter(turn), {}};
            if (picture.upright && !exifThumbnail(data).empty()) picture.newThumbnail = newThumbnail();
            markers.push_back({marker->marker, turnedExif(data, picture)});
            continue;
        }
        // The library has already written these by itself; copying them would store them twice.
        const bool made = (out.write_JFIF_header && starts(*marker, 0xE0, headerMark)) ||
                          (out.write_Adobe_marker && starts(*marker, 0xEE, "Adobe"));
        // The index holds positions and sizes from the old file, so it is dropped in any case. The
        // mark of the light map may stay if the pictures behind are kept.
        const bool isAnnouncement =
            starts(*marker, pictureIndexMarker, pictureIndexMark) ||
            (!holdsAny(behind, Behind::pictures) && starts(*marker, pictureIndexMarker, lightMapMark));
        if (made || isAnnouncement) continue;
        std::vector<uint8_t> kept(data.begin(), data.end());
        if (starts(*marker, 0xE0, headerMark) && isQuarter(turn)) exchangeDensities(kept);
        if (exif == TurnedExif::upright && marker->marker == packetMarker) orientPacket(kept);
        if (starts(*marker, packetMarker, packetMark))
            dropAnnouncements(kept, {width, height}, behind, Originals::stay);
        markers.push_back({marker->marker, std::move(kept)});
    }
    dropOldThumbnails(markers, Originals::stay);
    for (const JpegMarker& marker : markers)
        target.writeMarker(marker.code, marker.data.data(), marker.data.size());
}

// Creates the thumbnail from the picture itself, since the old one may be from before the picture was cropped.
std::vector<uint8_t> JpegTurning::newThumbnail() {
    constexpr int boxWidth = 160, boxHeight = 120;
    // At an eighth of the size, each block gives one pixel. A picture of 960 x 1280 then has 120 x
    // 160 pixels and reaches the height of the box; one of 480 x 640 has only 60 x 80 and is
    // decoded.
    const bool large = width / 8 >= boxWidth || height / 8 >= boxHeight;
    if (large && !planes.empty()) // much faster than decoding the picture
        if (const Pixels small = smallPicture(out, planes)) return makeExifThumbnail(createImage(small).get());
    KblLoadRequest request;
    request.request = requestImage | requestPreview | requestDecoded;
    request.width = boxWidth;
    request.height = boxHeight;
    // The stream can be read again, since all coefficients are in memory.
    findCodec(jpegFormat)->reader->read(from, request, transfer);
    // The stream still holds the old picture, unlike the planes, which are already turned.
    turnImage(request.image.get(), turn);
    return makeExifThumbnail(request.image.get());
}

// The encoder compresses the coefficients only now and reads them from the decoder's memory, so
// the decoder has to finish last.
void JpegTurning::finish() {
    target.errors.run([&] { jpeg_finish_compress(&out); });
    source.finish();
}
} // namespace

TurnLoss turnLoss(ByteStream& jpeg, Turn turn) {
    const BlockTurn blocks(turn);
    const Transfer transfer(Transfer::load);
    jpeg.seek(0);
    JpegDecoder decoder(jpeg, transfer);
    decoder.readHeader();
    jpeg.seek(0);
    const jpeg_decompress_struct& info = decoder.info;
    const bool alone = info.num_components == 1;
    TurnLoss loss = TurnLoss::nothing;
    const auto look = [&](JDIMENSION size, int factor) {
        // The same unit as in measure, but along the axes of the old picture.
        const JDIMENSION unit = JDIMENSION(alone ? 8 : 8 * factor);
        // Keeps the worse result of both axes, for which the order of the enumeration matters.
        // With units of 16, a size of 64 loses nothing, 203 its edge, and 10 counts as all.
        if (size % unit != 0) loss = std::max(loss, size < unit ? TurnLoss::all : TurnLoss::edges);
    };
    // The flags describe the axes of the new picture. After an exchange, its y axis is the old x
    // axis.
    if (blocks.exchanged ? blocks.backwardsY : blocks.backwardsX) look(info.image_width, info.max_h_samp_factor);
    if (blocks.exchanged ? blocks.backwardsX : blocks.backwardsY) look(info.image_height, info.max_v_samp_factor);
    return loss;
}

void jpegLosslessTransformStream(ByteStream& from, ByteStream& to, Turn turn, TurnedExif exif, Behind behind) {
    JpegTurning(from, to, turn).run(exif, behind);
}
void jpegLosslessCopyStream(ByteStream& from, ByteStream& to) { JpegTurning(from, to, Turn::none).copyPicture(); }
