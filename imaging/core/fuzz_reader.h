// The common part of all fuzz targets: reads the data in every way that callers may use.
#pragma once

#include "imaging/core/codec.h"

// The format must have a codec. Each attempt has its own stream and its own errorOf(), so damaged
// data that makes one throw a KxlError doesn't prevent the next.
inline int fuzzReader(int format, std::span<const uint8_t> bytes) {
    const FormatCodec* codec = findCodec(format);
    const Transfer transfer(Transfer::load);
    KblCodecHeader header;
    if (codec->rows)
        errorOf([&] {
            MemoryStream stream(bytes);
            codec->rows->readInfo(stream, header);
        });
    // Needs the dimensions from the first attempt. Formats with a stream reader skip this step.
    if (!codec->reader && codec->rows && header.width > 0)
        errorOf([&] {
            MemoryStream stream(bytes);
            const Pixels pixels = newPixels(header.width, header.height, header.bpp);
            RowSink rows(*pixels, transfer);
            codec->rows->readRows(stream, header, rows);
        });
    // The same bytes are read once for each combination, since a reader may take other paths for
    // transparency or previews.
    for (uint32_t bits : {uint32_t(requestAll), requestAll | requestTransparency, requestImage | requestPreview})
        if (codec->reader)
            errorOf([&] {
                MemoryStream stream(bytes);
                KblLoadRequest request;
                request.request = bits;
                request.width = 12;
                request.height = 9;
                codec->reader->read(stream, request, transfer);
            });
    return 0;
}
