#include "imaging/metadata/stored_picture.h"

#include "imaging/core/byte_stream.h"
#include "imaging/core/exif_data.h"
#include "imaging/core/formats.h"
#include "imaging/core/loading.h"
#include "imaging/core/masks.h"
#include "imaging/core/saving.h"
#include "imaging/core/true_color.h"
#include "imaging/metadata/exif_files.h"
#include "imaging/metadata/turned_image.h"

static OwnedImage readUpright(std::span<const uint8_t> file, SIZE atLeast) {
    MemoryStream stream(file);
    OwnedImage image = readFirstPicture(stream, atLeast);
    const Turn turn = image ? turnOfOrientation(KxlExifGetDataPtr(image.get())) : Turn::none;
    if (turn != Turn::none) turnImage(image.get(), turn);
    return image;
}

KblStoredPicture KblReadStoredPicture(std::span<const uint8_t> file, SIZE atLeast) {
    return kxlExported([&]() -> KblStoredPicture {
        const OwnedImage image = readUpright(file, atLeast);
        if (!image) return {};
        const ReadLock reading(image.get());
        return {reading.pixels().bitsPerPixel == 24 ? sharedPixels(reading) : trueColor(reading.pixels()),
                opacityOf(*reading)};
    });
}

HIMAGE KblLoadStoredPicture(std::span<const uint8_t> file) {
    return kxlExported([&] { return readUpright(file, {}).release(); });
}

std::vector<uint8_t> KblStorePicture(HIMAGE image) {
    return kxlExported([&] {
        MemoryStream stream;
        writeImage(stream, image, {.format = pngFormat});
        return stream.take();
    });
}
