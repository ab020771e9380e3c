/*
 * Connects the JPEG library, which is written in C, to streams and to the errors of this program.
 * Calls of the library go through errors.run, and a fatal error jumps back there with longjmp.
 * Where callbacks read, write or check for a stop, errors.inside stands between them and the
 * library, as exceptions must not pass through its C code. Both directions have a buffer that the
 * library empties or fills and that the callbacks exchange with the stream.
 */
#include "imaging/codecs/jpeg_library.h"

#include <algorithm>

#include <jerror.h>

namespace {
// Normal files have about ten scans. With thousands of empty scans, a damaged or malicious file could occupy the
// decoder for hours.
constexpr int mostScans = 200;
// A block of 64 pixels takes at least two bits. Files with less than a tenth of that contain no real picture, and
// decoding their huge size would only take time.
constexpr uint64_t mostPixelsPerByte = 2560;
} // namespace

JpegErrors::JpegErrors() {
    // Fills in the standard handlers, so the own ones must be set afterwards.
    jpeg_std_error(this);
    error_exit = errorExit;
    emit_message = warn;
    output_message = [](j_common_ptr) {};
}

// The error is stored first, because longjmp doesn't return. Functions that it skips must not hold
// objects with destructors.
void JpegErrors::leave(KxlError with) {
    error = with;
    longjmp(back, 1);
}

void JpegErrors::errorExit(j_common_ptr info) {
    auto& self = *static_cast<JpegErrors*>(info->err);
    if (self.msg_code == JERR_UNKNOWN_MARKER) return; // the library skips it and continues
    self.lostData = true;
    self.leave(self.msg_code == JERR_NO_SOI ? KxlError::wrongFormat : KxlError::damaged);
}

void JpegErrors::warn(j_common_ptr info, int level) {
    auto& self = *static_cast<JpegErrors*>(info->err);
    constexpr int losses[] = {JWRN_HIT_MARKER, JWRN_HUFF_BAD_CODE, JWRN_ARITH_BAD_CODE, JWRN_MUST_RESYNC};
    // Only negative levels are warnings; the others are messages about progress.
    if (level >= 0) return;
    // Decoding in bands compares this count before and after, so every warning must raise it.
    ++self.num_warnings;
    self.lostData |= std::ranges::count(losses, self.msg_code) > 0;
    self.lacksEnd |= self.msg_code == JWRN_JPEG_EOF;
}

JpegDecoder::JpegDecoder(ByteStream& from, const Transfer& transfer)
    : source(std::make_unique_for_overwrite<Source>()) {
    info.err = &errors;
    // Creating clears the structure except for the error table. That is why the table is set
    // before, and the source and the progress after.
    errors.run([&] { jpeg_create_decompress(&info); });
    source->init_source = [](j_decompress_ptr) {};
    source->fill_input_buffer = fill;
    source->skip_input_data = skip;
    source->resync_to_restart = jpeg_resync_to_restart;
    source->term_source = [](j_decompress_ptr) {};
    // An empty buffer makes the library call fill at its first access.
    source->bytes_in_buffer = 0;
    source->next_input_byte = source->buffer;
    source->from = &from;
    source->started = false;
    info.src = source.get();
    progress.progress_monitor = watch;
    // Only the address is kept, so the transfer must outlive the decoder.
    progress.transfer = &transfer;
    info.progress = &progress;
}

JpegDecoder::~JpegDecoder() { jpeg_destroy_decompress(&info); }

boolean JpegDecoder::fill(j_decompress_ptr info) {
    auto& source = *static_cast<Source*>(info->src);
    size_t count = 0;
    errorsOf(j_common_ptr(info)).inside([&] { count = source.from->read(source.buffer, sizeof source.buffer); });
    // A file without any bytes is an error. If the data ends later, the decoder gets an artificial
    // end marker and can complete the picture with what it has.
    if (count == 0) {
        if (!source.started) ERREXIT(info, JERR_INPUT_EMPTY);
        WARNMS(info, JWRN_JPEG_EOF);
        source.buffer[0] = 0xFF;
        source.buffer[1] = JPEG_EOI;
        count = 2;
    }
    source.started = true;
    source.next_input_byte = source.buffer;
    source.bytes_in_buffer = count;
    return TRUE;
}

// With 300 bytes in the buffer, skipping 1000 drops these and moves the stream by the other 700.
void JpegDecoder::skip(j_decompress_ptr info, long count) {
    auto& source = *static_cast<Source*>(info->src);
    if (count <= 0) return;
    const size_t buffered = std::min(size_t(count), source.bytes_in_buffer);
    source.next_input_byte += buffered;
    source.bytes_in_buffer -= buffered;
    source.from->skip(int64_t(count) - int64_t(buffered));
}

void JpegDecoder::watch(j_common_ptr info) {
    const auto& self = *reinterpret_cast<j_decompress_ptr>(info);
    if (self.input_scan_number > mostScans) ERREXIT(info, JERR_BAD_PROGRESSION);
    errorsOf(info).inside([&] { static_cast<Watch*>(info->progress)->transfer->check(); });
}

// Must be called before the header is read, as the library otherwise drops these segments. The
// limit of 0xFFFF keeps them whole.
void JpegDecoder::saveMarkers(bool exif, bool all) {
    errors.run([&] {
        if (all) jpeg_save_markers(&info, JPEG_COM, 0xFFFF);
        for (int i = 0; i < 16; ++i)
            if (all || (exif && i == 1)) jpeg_save_markers(&info, JPEG_APP0 + i, 0xFFFF);
    });
}

void JpegDecoder::readHeader() {
    errors.run([&] { jpeg_read_header(&info, TRUE); });
    // A picture of 4000 x 3000 pixels needs at least 4687 bytes.
    if (uint64_t(info.image_width) * info.image_height / mostPixelsPerByte > source->from->size())
        throw KxlError::damaged;
}

void JpegDecoder::finish() {
    errors.run([&] { jpeg_finish_decompress(&info); });
    // The buffer is filled in advance, so the stream may already be far behind the picture.
    source->from->seek(position());
}

JpegEncoder::JpegEncoder(ByteStream& to)
    : target(std::make_unique_for_overwrite<Target>()) {
    info.err = &errors;
    errors.run([&] { jpeg_create_compress(&info); });
    target->init_destination = [](j_compress_ptr info) {
        auto& target = *static_cast<Target*>(info->dest);
        target.next_output_byte = target.buffer;
        target.free_in_buffer = sizeof target.buffer;
    };
    target->empty_output_buffer = empty;
    target->term_destination = end;
    target->to = &to;
    info.dest = target.get();
}

JpegEncoder::~JpegEncoder() { jpeg_destroy_compress(&info); }

boolean JpegEncoder::empty(j_compress_ptr info) {
    auto& target = *static_cast<Target*>(info->dest);
    // The library calls this when the buffer is full and expects all of it to be written, whatever
    // the count of free bytes says.
    static_cast<JpegErrors*>(info->err)->inside([&] { target.to->write(target.buffer, sizeof target.buffer); });
    target.next_output_byte = target.buffer;
    target.free_in_buffer = sizeof target.buffer;
    return TRUE;
}

// Called when the picture is finished. Only the used part of the buffer is written.
void JpegEncoder::end(j_compress_ptr info) {
    auto& target = *static_cast<Target*>(info->dest);
    static_cast<JpegErrors*>(info->err)->inside(
        [&] { target.to->write(target.buffer, sizeof target.buffer - target.free_in_buffer); });
}

void JpegEncoder::writeMarker(int code, const void* data, size_t size) {
    // The length field has 16 bits and counts its own two bytes: 65535 - 2 = 65533.
    if (size > 65533) throw KxlError::badArgument;
    errors.run([&] { jpeg_write_marker(&info, code, static_cast<const JOCTET*>(data), unsigned(size)); });
}
