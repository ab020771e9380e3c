#include <cstring>

#include "imaging/codecs/codecs.h"
#include "imaging/core/formats.h"

namespace {
template <size_t count>
bool starts(const FirstBytes& bytes, const char (&text)[count]) {
    return std::memcmp(bytes.data(), text, count - 1) == 0;
}
} // namespace

const std::vector<FormatCodec>& formatTable() {
    using Bytes = const FirstBytes&;
    static const std::vector<FormatCodec> table = {
        {.id = bmiFormat, .recognises = [](Bytes bytes) { return starts(bytes, "KavexBMIa"); }, .rows = &bmiRows()},
        {.id = pngFormat,
         .recognises = [](Bytes bytes) { return starts(bytes, "\x89PNG\r\n\x1A\n"); },
         .rows = &pngRows(),
         .reader = &pngReader(),
         .writer = &pngWriter()},
        {.id = jpegFormat,
         .recognises = [](Bytes bytes) { return starts(bytes, "\xFF\xD8\xFF"); },
         .rows = &jpegRows(),
         .reader = &jpegReader(),
         .writer = &jpegWriter()},
        {.id = pcxFormat,
         .recognises = [](Bytes bytes) { return bytes[0] == 10 && int8_t(bytes[1]) < 6; },
         .onlyByName = true,
         .rows = &pcxRows(),
         .writer = &pcxWriter()},
        {.id = gifFormat,
         .recognises = [](Bytes bytes) { return starts(bytes, "GIF"); },
         .rows = &gifRows(),
         .reader = &gifReader(),
         .writer = &gifWriter()},
        {.id = tiffFormat,
         .recognises = [](Bytes bytes) { return starts(bytes, "II\x2A") || starts(bytes, "MM\0"); },
         .rows = &tiffRows(),
         .reader = &tiffReader(),
         .writer = &tiffWriter()},
        {.id = bmpFormat,
         .recognises = [](Bytes bytes) { return starts(bytes, "BM"); },
         .rows = &bmpRows(),
         .reader = &bmpReader()},
        {.id = wpgFormat,
         .recognises = [](Bytes bytes) { return starts(bytes, "\xFFWPC"); },
         .onlyByName = true,
         .rows = &wpgRows()},
        {.id = icoFormat,
         .recognises = [](Bytes bytes) { return starts(bytes, "\0\0\1\0"); },
         .rows = &icoRows(),
         .reader = &icoReader(),
         .writer = &icoWriter()},
        {.id = macFormat, .rows = &macRows()},
        {.id = tgaFormat, .rows = &tgaRows()},
        {.id = pcdFormat, .rows = &pcdRows()},
        {.id = psdFormat, .rows = &psdRows(), .reader = &psdReader()},
    };
    return table;
}
