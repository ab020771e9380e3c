/*
 * Passes each operation to the PostScript driver and, if there is a preview, to that first. The
 * file then consists of a header, the PostScript text and the TIFF picture. The sizes are known
 * only at the end, so open() reserves the header with zeros and close() fills it in. Without a
 * preview, the output is what the driver writes.
 */
#include "graphic_filters/export/psexport/previewed_driver.h"

#include "platform/base/path.h"

namespace {
// The file's header contains the position and length of both parts. It could also refer to a metafile, which isn't
// written.
constexpr size_t headerSize = 30;
std::string header(uint64_t postScript, uint64_t lastLineEnd, uint64_t tiff) {
    constexpr uint32_t mark = 0xC6D3D0C5;
    std::string bytes;
    // Seven numbers of four bytes, lowest byte first, and the two bytes of the checksum make up
    // the 30 of headerSize. With 1000 bytes of PostScript and a last line end of 2, the length is
    // given as 998 and the TIFF position as 1030.
    for (const uint64_t value : {uint64_t(mark), uint64_t(headerSize), postScript - lastLineEnd, uint64_t(0),
                                 uint64_t(0), headerSize + postScript, tiff})
        for (int shift = 0; shift < 32; shift += 8)
            bytes += char(value >> shift);
    return bytes + "\xFF\xFF"; // no checksum
}
} // namespace

int PreviewedDriver::open(const OpenRecord& record) {
    output = &record.output;
    const auto settings = settingsOf<PsSettings>(record.profile);
    if (settings.hasPreview && path::hasExtension(record.name, ".eps")) {
        auto opened = TiffPreview::open(settings, record.session);
        if (!opened) return opened.error().code;
        preview = std::move(*opened);
        // Must come before the driver opens, since its text has to start right behind the header.
        if (const int error = output->write(std::string(headerSize, 0))) return error;
    }
    return driver.open(record);
}

int PreviewedDriver::perform(const Operation& operation) {
    if (const int error = preview ? preview->perform(operation) : 0) return error;
    if (const int error = driver.perform(operation)) return error;
    // Size and colour arrive as separate operations, so they are kept until the picture body
    // begins.
    const bool hasBackground = preview && driver.abilities().paper;
    if (hasBackground && operation.element == Element::VdcExtent) extent = operation;
    if (hasBackground && operation.element == Element::BackgroundColor) paper = operation;
    return hasBackground && operation.element == Element::BeginPictureBody ? paintBackground() : 0;
}

// Fills the preview with the page's colour. Without this, TIFF pages are white.
int PreviewedDriver::paintBackground() {
    // Without a background colour from the file, the payload holds none and the page stays as it
    // is.
    if (!std::holds_alternative<ColorValue>(paper.payload)) return 0;
    for (const Operation& operation :
         {Operation{Element::InteriorStyle, Interior::Solid}, Operation{Element::EdgeVisibility, 0},
          Operation{Element::FillColor, paper.payload}, Operation{Element::Rectangle, extent.payload}})
        if (const int error = preview->perform(operation)) return error;
    return 0;
}

int PreviewedDriver::close() {
    // The driver has to finish first, because the output position then tells the length of its
    // text.
    if (const int error = driver.close()) return error;
    if (!preview) return 0;
    if (const int error = preview->close()) return error;
    const uint64_t postScript = output->position() - headerSize;
    const std::vector<uint8_t>& tiff = preview->file();
    // The header has 32 bits for each number, so positions and lengths must fit. Testing before
    // the TIFF is written avoids a header with truncated values.
    if (postScript + tiff.size() > UINT32_MAX - headerSize) return pictureTooLarge;
    if (const int error = output->write(tiff.data(), tiff.size())) return error;
    return output->overwrite(0, header(postScript, driver.hasSource() ? 0 : 2, tiff.size()));
}
