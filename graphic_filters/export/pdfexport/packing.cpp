/*
 * Chooses an encoder for a stream together with the dictionary lines that tell a reader how to
 * undo it. methodFor() maps a setting to a filter name, parameters and encoder; the two public
 * functions turn these into a Packing. If the settings ask for text, ASCII85 is added behind the
 * compression, or used alone.
 */
#include "graphic_filters/export/pdfexport/packing.h"

#include <algorithm>

#include <fmt/format.h>

#include "graphic_filters/export/encoders/ascii85_encoder.h"
#include "graphic_filters/export/encoders/encoder_chain.h"
#include "graphic_filters/export/encoders/fax_encoder.h"
#include "graphic_filters/export/encoders/jpeg_encoder.h"
#include "graphic_filters/export/encoders/lzw_encoder.h"
#include "graphic_filters/export/encoders/run_length_encoder.h"

namespace {
struct Method {
    std::string_view name = {}, parameters = {};
    std::unique_ptr<Encoder> encoder = nullptr;
};

Method lzw() {
    constexpr size_t blockBytes = 2000;
    return {"/LZWDecode", {}, std::make_unique<LzwEncoder>(blockBytes)};
}

Method methodFor(FaxCompression compression, int width) {
    switch (compression) {
    case FaxCompression::Lzw: return lzw();
    case FaxCompression::RunLength: return {"/RunLengthDecode", {}, std::make_unique<RunLengthEncoder>()};
    case FaxCompression::Group3:
        // The text is the filter's /K entry: 0 means rows coded for themselves, a negative number
        // Group 4. It must match the encoder's form.
        return {"/CCITTFaxDecode", "0", std::make_unique<FaxEncoder>(width, FaxEncoder::Group3Joined)};
    case FaxCompression::Group4:
        return {"/CCITTFaxDecode", "-1", std::make_unique<FaxEncoder>(width, FaxEncoder::Group4)};
    default: return {};
    }
}

Method methodFor(ColorCompression compression, const Cells& picture) {
    if (compression == ColorCompression::None) return {};
    constexpr int longestJpeg = 0xFFFF;
    // JPEG needs 24-bit colours here, and its header has only two bytes for each side, so other
    // pictures fall back to LZW.
    if (compression == ColorCompression::Lzw || picture.bits < 24 ||
        std::max(picture.columns, picture.rows) > longestJpeg)
        return lzw();
    const int strength = int(ColorCompression::JpegLow) - int(compression); // "high" means a small file
    // JpegLow itself gives 100, and each step below it takes off 10.
    const int quality = 100 - 10 * strength;
    return {"/DCTDecode", {}, std::make_unique<JpegEncoder>(picture.columns, picture.rows, quality)};
}

// The data is compressed first and becomes text last. The filter arrays name ASCII85 first because
// readers decode in the order of the array.
std::unique_ptr<Encoder> asText(std::unique_ptr<Encoder> first) {
    if (!first) return std::make_unique<Ascii85Encoder>();
    auto chain = std::make_unique<EncoderChain>();
    chain->append(std::move(first));
    chain->append(std::make_unique<Ascii85Encoder>());
    return chain;
}
} // namespace

Packing contentPacking(const PdfSettings& settings) {
    Method method = settings.content == ContentCompression::Lzw ? lzw() : Method();
    if (!settings.isAscii && !method.encoder) return {};
    if (!settings.isAscii) return {"/Filter\r\n/LZWDecode\r\n", std::move(method.encoder)};
    const char* filter =
        method.encoder ? "/Filter\r\n[ /ASCII85Decode /LZWDecode ]\r\n" : "/Filter\r\n/ASCII85Decode\r\n";
    return {filter, asText(std::move(method.encoder))};
}

Packing picturePacking(const PdfSettings& settings, const Cells& picture) {
    constexpr double small = 4000;
    // A product of doubles can't overflow as one of ints could. It isn't positive without rows, so
    // the encoders get no empty pictures.
    if (picture.columns < 1 || double(picture.bits) * picture.columns * picture.rows * 8 <= small) return {};
    Method method =
        picture.bits == 1 ? methodFor(settings.faxes, picture.columns) : methodFor(settings.colorPictures, picture);
    const std::string parameters =
        method.parameters.empty() ? "" : fmt::format("<< /K {} /Columns {} >>", method.parameters, picture.columns);
    if (!settings.isAscii) {
        if (!method.encoder) return {};
        std::string filter = fmt::format("/Filter {}\r\n", method.name);
        if (!parameters.empty()) filter += "/DecodeParms " + parameters + "\r\n";
        return {filter, std::move(method.encoder)};
    }
    std::string filter = "/Filter /ASCII85Decode\r\n";
    if (method.encoder) filter = fmt::format("/Filter [ /ASCII85Decode {} ]\r\n", method.name);
    // The parameters must line up with the filters, hence null for ASCII85.
    if (!parameters.empty()) filter += "/DecodeParms [ null " + parameters + " ]\r\n";
    return {filter, asText(std::move(method.encoder))};
}
