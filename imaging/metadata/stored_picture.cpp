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

KblStoredPicture KblReadStoredPicture(std::span<const uint8_t> file, SIZE atLeast) {
    return kxlExported([&]() -> KblStoredPicture {
        MemoryStream stream(file);
        const OwnedImage image = readFirstPicture(stream, atLeast);
        if (!image) return {};
        const Turn turn = turnOfOrientation(KxlExifGetDataPtr(image.get()));
        if (turn != Turn::none) turnImage(image.get(), turn);
        const ReadLock reading(image.get());
        return {reading.pixels().bitsPerPixel == 24 ? sharedPixels(reading) : trueColor(reading.pixels()),
                opacityOf(*reading)};
    });
}

std::vector<uint8_t> KblStorePicture(HIMAGE image) {
    return kxlExported([&] {
        MemoryStream stream;
        writeImage(stream, image, {.format = pngFormat});
        return stream.take();
    });
}
