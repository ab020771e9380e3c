// Descriptions that other programs store in pictures: keywords, ratings and captions in an XMP packet, older programs
// also in IPTC records. Each format stores these in its own way.
#pragma once

#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "imaging/codecs/announced_pictures.h"
#include "imaging/core/exif_data.h"
#include "imaging/core/image_store.h"

// The segments of JPEG files, whose data begin with these marks.
constexpr int packetMarker = 0xE1, recordsMarker = 0xED;
constexpr std::string_view packetMark("http://ns.adobe.com/xap/1.0/\0", 29), recordsMark("Photoshop 3.0\0", 14);
constexpr std::string_view restOfPacketMark("http://ns.adobe.com/xmp/extension/\0",
                                            35); // continues a packet that is too long for one segment
constexpr std::string_view packetKeyword("XML:com.adobe.xmp\0", 18); // the chunk text of PNG files
// The same for IPTC records, a format that ImageMagick introduced.
constexpr std::string_view recordsKeyword("Raw profile type iptc\0", 22);
constexpr std::string_view exifMark("Exif\0\0", 6); // begins the camera data in all formats except PNG
constexpr uint32_t cameraChunk = 0x65584966;        // the chunk of the camera data in PNG files, "eXIf"
constexpr int packetTag = 700, recordsTag = 33723, resourcesTag = 34377; // the tags of TIFF files

struct ForeignTexts {
    std::vector<uint8_t> packet, records;
};
// The texts to be written to a file of this format. Empty if the picture was loaded from a file of the same format,
// since its blocks are then written back unchanged.
ForeignTexts textsFromOtherFormat(const KblImageRecord& image, int format);

// Null if there are none. Also finds the camera data of PNG and Photoshop files, which the image keeps as an unparsed
// block. Data from a file beside the picture are added and take precedence.
std::shared_ptr<const CImageExifData> cameraDataOf(const KblImageRecord& image);

// Wraps the records in a Photoshop resource, as JPEG files store them.
std::vector<uint8_t> resourceOf(std::span<const uint8_t> records);
std::string recordsForPng(std::span<const uint8_t> records); // the data of a whole PNG text chunk
// Some PNG files store texts and camera data in text chunks, a format that ImageMagick introduced. To be called if the
// pixels have changed: removes the thumbnails from such a chunk and stores it uncompressed. Returns false if the chunk
// stays as it is.
bool renewRawProfile(std::vector<uint8_t>& block, SIZE size);

// Changes the orientation in an XMP packet, if it has one, since some programs prefer it to the one in the Exif data.
// Does nothing for numbers that aren't an orientation.
constexpr int uprightOrientation = 1;
void orientPacket(std::span<uint8_t> block, int orientation = uprightOrientation);
// To be called if the pixels have changed: resets the orientation, and removes thumbnails and announcements of data
// that the new file lacks.
void renewPacket(std::vector<uint8_t>& block, SIZE size, Behind behind = Behind::nothing,
                 Originals originals = Originals::go);
