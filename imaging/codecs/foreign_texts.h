// What other programs write into pictures about them: keywords, ratings and captions as an XMP packet, older ones also
// as IPTC records. Every format has places of its own for them.
#pragma once

#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "imaging/codecs/announced_pictures.h"
#include "imaging/core/exif_data.h"
#include "imaging/core/image_store.h"

constexpr int packetMarker = 0xE1, recordsMarker = 0xED; // of JPEG files, where the data begin with these
constexpr std::string_view packetMark("http://ns.adobe.com/xap/1.0/\0", 29), recordsMark("Photoshop 3.0\0", 14);
constexpr std::string_view restOfPacketMark("http://ns.adobe.com/xmp/extension/\0",
                                            35);                          // of one too long for a segment
constexpr std::string_view packetKeyword("XML:com.adobe.xmp\0", 18);      // of PNG files
constexpr std::string_view recordsKeyword("Raw profile type iptc\0", 22); // there, as ImageMagick began it
constexpr std::string_view exifMark("Exif\0\0", 6);                       // before camera data, but for PNG files
constexpr uint32_t cameraChunk = 0x65584966;                              // there: "eXIf"
constexpr int packetTag = 700, recordsTag = 33723, resourcesTag = 34377;  // of TIFF files

struct ForeignTexts {
    std::vector<uint8_t> packet, records;
};
// For a file of this format. Nothing when the picture came from such a file: its blocks go back as they were.
ForeignTexts textsFromOtherFormat(const KblImageRecord& image, int format);

// Null: it has none. PNG files bring theirs as a block, which only goes back into such files as it is.
std::shared_ptr<const CImageExifData> cameraDataOf(const KblImageRecord& image);

// As JPEG files and Photoshop keep them.
std::vector<uint8_t> resourceOf(std::span<const uint8_t> records);
std::string recordsForPng(std::span<const uint8_t> records); // the whole block of text
// PNG files may also hold texts and camera data in the way of ImageMagick, as blocks "Raw profile type ...". For new
// pixels such a block loses its small copies of the old ones and isn't packed any more. False: it stays as it is.
bool renewRawProfile(std::vector<uint8_t>& block);

// A packet may tell how the camera was held, too, and some programs believe it before all else.
void standPacketUpright(std::span<uint8_t> block);
// For new pixels: upright, and it announces nothing that stood behind the old ones and isn't in the new file.
void renewPacket(std::vector<uint8_t>& block, Behind behind = Behind::nothing, Originals originals = Originals::go);
