// Creates a photograph in a file, as written by a camera that was held sideways.
#pragma once

#include "imaging/codecs/test_segments.h"
#include "imaging/core/exif_data.h"
#include "imaging/core/formats.h"
#include "imaging/core/test_images.h"
#include "platform/base/bytes.h"
#include "platform/base/replace_file.h"
#include "platform/base/test_folder.h"

// Writes a JPEG file into a folder of its own when it is constructed and keeps the source picture
// for comparison. path is built from folder, so folder must be declared before it.
struct Photograph {
    explicit Photograph(int width = 640, int height = 480, tagKxlFormatInfo settings = {})
        : picture(createImage(gradient(width, height))) {
        // The other segment with the same marker 0xE1 comes first, so readers must recognize Exif
        // by its content.
        put(withSegments(written(jpegFormat, picture.get(), settings),
                         {segment(0xE1, "http://ns.adobe.com/xap"), exif()}));
    }
    Bytes exif() const {
        CImageExifData data;
        // Orientation 6 needs a quarter turn, which makes 640 x 480 pixels 480 x 640.
        data.SetImageTag(ExifTagEntry::number(274, ExifType::shortNumber, 6));
        data.SetImageTag(ExifTagEntry::text(271, "Maker"));
        data.SetExifTag(ExifTagEntry::number(34855, ExifType::shortNumber, 400));
        data.SetExifTag(ExifTagEntry::number(40962, ExifType::shortNumber, 640));
        return segment(0xE1, asText(buildExifBlock(data, 0, 0, picture.get())));
    }
    void put(const Bytes& file) const { EXPECT_TRUE(replaceFile(path, asText(file))); }
    // Reads the file again at each call, so changes made by put are seen; empty if it can't be
    // read.
    Bytes bytes() const { return readFile(path).valueOr({}); }

    const TestFolder folder;
    const std::string path = folder.path + "/photo.jpg";
    const OwnedImage picture;
};
