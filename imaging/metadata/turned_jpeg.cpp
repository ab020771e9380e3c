/*
 * Turns a JPEG file together with the pictures and the film behind the photograph. Both public
 * functions go through writeWithOthers() and differ only in how the photograph is written:
 * transformed without loss, or saved again from decoded pixels. The other pictures are turned
 * first, because the photograph contains packets that state their sizes. Then the photograph, the
 * other pictures and the film are written in this order.
 */
#include "imaging/metadata/turned_jpeg.h"

#include <algorithm>
#include <functional>

#include "imaging/codecs/foreign_texts.h"
#include "imaging/codecs/jpeg_coding.h"
#include "imaging/codecs/jpeg_library.h"
#include "imaging/core/formats.h"
#include "imaging/core/image_info.h"
#include "imaging/core/loading.h"
#include "imaging/metadata/jpeg_segments.h"
#include "imaging/metadata/picture_index.h"
#include "platform/base/bytes.h"

namespace {
// The old size is kept so that it can be replaced by the new one in the packets of the photograph.
struct OtherPicture {
    size_t oldSize;
    PictureBehind now;
};

void writeAgain(ByteStream& from, ByteStream& to, HIMAGE image, Turn turn, Behind behind) {
    tagKxlFormatInfo settings;
    KxlGetFormatInfo(image, settings);
    settings.format = jpegFormat;
    settings.flags |= tagKxlFormatInfo::samePicture;
    JpegCoding coding = readJpegCoding(from);
    // Quantisation tables and subsampling may differ across and down, so a quarter turn has to
    // exchange the two directions.
    if (isQuarter(turn)) coding.exchange();
    writeJpeg(to, image, settings, coding, Transfer(Transfer::save), behind);
}

// Reads only the header, without decoding pixels.
SIZE sizeOf(ByteStream& jpeg) {
    const Transfer transfer(Transfer::load);
    jpeg.seek(0);
    JpegDecoder decoder(jpeg, transfer);
    decoder.readHeader();
    return {int(decoder.info.image_width), int(decoder.info.image_height)};
}

// A square picture matches any other. Otherwise 4000 x 3000 matches 1000 x 750 but not 750 x 1000.
bool lieAlike(SIZE a, SIZE b) { return a.cx == a.cy || b.cx == b.cy || (a.cx > a.cy) == (b.cx > b.cy); }

// Transforms another picture, for example a gain map. Never cuts off edges, since it has to match the photograph.
void turnOther(ByteStream& from, ByteStream& to, Turn turn, TurnedExif exif) {
    if (turnLoss(from, turn) == TurnLoss::nothing)
        return jpegLosslessTransformStream(from, to, turn, exif, Behind::all);
    const OwnedImage image = readImage(from, jpegFormat);
    tagKxlFormatInfo settings;
    KxlGetFormatInfo(image.get(), settings);
    // turnedOthers() catches this and omits the picture, rather than saving one that was only
    // partly decoded.
    if (settings.flags & tagKxlFormatInfo::incomplete) throw KxlError::damaged;
    turnImage(image.get(), turn);
    writeAgain(from, to, image.get(), turn, Behind::all);
}

std::vector<OtherPicture> turnedOthers(ByteStream& from, Turn turn, TurnedExif exif) {
    std::vector<OtherPicture> others;
    for (const IndexedPicture& picture : picturesBehind(from)) {
        MemoryStream old, now;
        copyBytes(from, old, picture.position, picture.position + picture.size);
        const KxlError error = errorOf([&] {
            // A picture that lies differently from the photograph is copied without turning it.
            if (lieAlike(sizeOf(from), sizeOf(old)))
                turnOther(old, now, turn, exif);
            else
                copyRest(old, now, 0);
        });
        // Damaged pictures are omitted.
        if (error == KxlError::none) others.push_back({picture.size, {picture.kind, now.take()}});
    }
    // The loop treats each error as a damaged picture. If reading the source itself has failed,
    // the whole operation has to end, or intact pictures would be lost silently.
    if (from.hasFailed()) throw KxlError::read;
    return others;
}

void copyWithNewSizes(ByteStream& from, ByteStream& to, const std::vector<OtherPicture>& others) {
    std::vector<ChangedSize> sizes;
    for (const OtherPicture& other : others)
        sizes.push_back({other.oldSize, other.now.file.size()});
    uint64_t at = 0;
    for (const JpegSegment& segment : readSegments(from).all) {
        if (segment.code != packetMarker || !segment.head.starts_with(packetMark)) continue;
        std::vector<uint8_t> packet = segmentBytes(from, segment);
        // Removes the marker and the length, two bytes each, since writeSegment() gets only the
        // contents and the length may change.
        packet.erase(packet.begin(), packet.begin() + 4);
        changeSizes(packet, sizes);
        copyBytes(from, to, at, segment.position);
        writeSegment(to, packetMarker, packet);
        // Continues behind the old segment: for one of 500 bytes at 2000, the bytes up to 2000 are
        // copied, the new packet is written, and copying goes on at 2500.
        at = segment.position + segment.size;
    }
    copyRest(from, to, at);
}

void writeWithOthers(ByteStream& from, ByteStream& to, Turn turn, TurnedExif exif,
                     const std::function<void(ByteStream& to, Behind behind)>& writePhotograph) {
    std::vector<OtherPicture> others = turnedOthers(from, turn, exif);
    from.seek(0);
    if (others.empty()) {
        writePhotograph(to, Behind::film); // pictures that aren't in the index are omitted
    } else {
        MemoryStream turned, photograph;
        writePhotograph(turned, Behind::all);
        // Has to run before the pictures are moved into the other list below, since it asks for
        // the sizes of their files.
        copyWithNewSizes(turned, photograph, others);
        std::vector<PictureBehind> behind;
        for (OtherPicture& other : others)
            behind.push_back(std::move(other.now));
        writeWithPicturesBehind(photograph, behind, to);
    }
    copyFilm(from, to);
}
} // namespace

void turnJpeg(ByteStream& from, ByteStream& to, Turn turn, TurnedExif exif) {
    writeWithOthers(from, to, turn, exif, [&](ByteStream& photograph, Behind behind) {
        jpegLosslessTransformStream(from, photograph, turn, exif, behind);
    });
}

// The photograph is turned already, so the turn applies only to its coding and to the other
// pictures.
void writeTurnedJpeg(ByteStream& from, ByteStream& to, HIMAGE photograph, Turn turn) {
    writeWithOthers(from, to, turn, TurnedExif::upright,
                    [&](ByteStream& target, Behind behind) { writeAgain(from, target, photograph, turn, behind); });
}
