// Processes JPEG files without decoding them: reads their segments, audio notes and indexes of pictures, and rotates
// their coefficients.
#include "imaging/metadata/audio_notes.h"
#include "imaging/metadata/backup_contents.h"
#include "imaging/metadata/jpeg_exif.h"
#include "imaging/metadata/picture_index.h"
#include "imaging/metadata/tiff_exif.h"
#include "imaging/metadata/trailer_blocks.h"
#include "imaging/metadata/turned_jpeg.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    const auto work = [&](auto change) {
        MemoryStream from({data, size}), to;
        errorOf([&] { change(from, to); });
    };
    if (size == 0) return 0;
    work([](ByteStream& from, ByteStream&) { segmentsFrom(from, 0); });
    work(extractNote);
    work([](ByteStream& from, ByteStream& to) {
        copyRest(from, to, 0);
        correctPictureIndex(from, to);
    });
    work(copyBarePictures);
    errorOf([&] {
        // Only the segments, without the start marker of a JPEG file.
        MemoryStream backup(std::span(data, size).subspan(std::min<size_t>(size, 2)));
        tiffDataIn(backup);
    });
    std::vector<uint8_t> trailer(data, data + size);
    dropPictureBlocks(trailer);
    for (Turn turn : {Turn::none, Turn::flipHorizontally, Turn::right, Turn::transverse})
        work([&](ByteStream& from, ByteStream& to) { turnJpeg(from, to, turn, TurnedExif::upright); });
    return 0;
}
