/*
 * Writes pictures as image objects whose rows may arrive in several pieces. reserve() allots an
 * object and its name, begin() writes the dictionary and opens the stream, add() converts and
 * appends rows, and end() closes the stream and writes the palette. The dictionary refers to
 * length and palette by numbers that are reserved beforehand, because both follow later. endPage()
 * lists the page's pictures and restarts their numbering.
 */
#include "graphic_filters/export/pdfexport/pdf_pictures.h"

#include <utility>

#include <fmt/format.h>

#include "graphic_filters/driver_support/cell_picture.h"
#include "graphic_filters/export/pdfexport/packing.h"

std::string PdfPictures::reserve() {
    // The position in this list is the number in the name, and endPage() counts in the same way,
    // so the order must not change within a page.
    onPage.push_back(file.reserve());
    return fmt::format("/Image{}", onPage.size());
}

void PdfPictures::begin(const Cells& wanted, const Palette& table) {
    shape = wanted;
    colors = table;
    object = onPage.back();
    const bool isDirect = shape.bits >= 24;
    // Masks and pictures with 24 or more bits have no palette; end() recognizes them by the 0.
    palette = isDirect || shape.isMask ? 0 : file.reserve();
    length = file.reserve();
    Packing packing = picturePacking(settings, shape);
    file.open(object);
    file.line(fmt::format("<<\r\n/Type /XObject\r\n/Subtype /Image\r\n/Name /Image{}\r\n{}/Width {}\r\n/Height {}\r\n"
                          "/BitsPerComponent {}",
                          onPage.size(), packing.filter, shape.columns, shape.rows, isDirect ? 8 : shape.bits));
    if (!shape.isMask) file.line("/ColorSpace " + (isDirect ? "/DeviceRGB" : PdfFile::reference(palette)));
    file.line(fmt::format("/ImageMask {}\r\n/Length {}\r\n>>", shape.isMask, PdfFile::reference(length)));
    file.openStream(std::move(packing.encoder));
}

void PdfPictures::add(const Cells& rows) {
    const size_t rowBytes = cellRowBytes(rows.columns, rows.bits);
    // The bytes of a row without its padding, with at most three per cell: 10 cells of 1 bit take
    // (10 + 7) / 8 = 2 bytes, and 5 cells of 32 bits take (120 + 7) / 8 = 15.
    const size_t used = (size_t(rows.columns) * size_t(std::min(rows.bits, 24)) + 7) / 8;
    std::string row;
    // Stops before the first row that the data doesn't hold completely; a negative number of rows
    // counts as none.
    for (size_t y = 0; y < size_t(std::max(rows.rows, 0)) && rowBytes * (y + 1) <= rows.data.size(); ++y) {
        const uint8_t* cells = rows.data.data() + rowBytes * y;
        if (rows.bits <= 24 && !rows.isMask && settings.colors == ColorTranslation::Normal) {
            file.write({reinterpret_cast<const char*>(cells), used});
            continue;
        }
        // Palette indexes also come here if colours are translated, but they remain as they are:
        // their colours are in the palette.
        row.assign(reinterpret_cast<const char*>(cells), used);
        if (rows.isMask) // PDF paints the zeros
            for (char& byte : row)
                byte = char(~byte);
        else if (rows.bits >= 24)
            for (size_t x = 0; x < size_t(rows.columns); ++x) {
                // Source cells are three or four bytes apart, written ones always three. COLORREF
                // has red in its lowest byte, so the shifts by 0, 8 and 16 write red, green and
                // blue.
                const uint8_t* cell = cells + x * size_t(rows.bits / 8);
                const COLORREF color = translated(RGB(cell[0], cell[1], cell[2]), settings.colors);
                for (size_t i = 0; i < 3; ++i)
                    row[x * 3 + i] = char(color >> 8 * i);
            }
        file.write(row);
    }
}

void PdfPictures::end() {
    file.closeStream(length, PdfFile::LineEnd::Counted);
    // The palette is an object of its own, so it has to wait until the picture's stream is closed.
    if (palette) writePalette();
    object = 0;
}

void PdfPictures::writePalette() {
    const int stream = file.reserve(), size = file.reserve();
    file.open(palette);
    // 255 is the highest index, so the table needs 256 colours of three bytes, 768 in all.
    file.line(fmt::format("[\r\n/Indexed /DeviceRGB 255 {}\r\n]", PdfFile::reference(stream)));
    file.close();
    std::string bytes;
    for (COLORREF color : colors)
        bytes.append({char(color), char(color >> 8), char(color >> 16)});
    file.open(stream);
    Packing packing = contentPacking(settings);
    file.line(fmt::format("<< {}/Length {} >>", packing.filter, PdfFile::reference(size)));
    file.openStream(std::move(packing.encoder));
    file.write(bytes);
    file.closeStream(size, PdfFile::LineEnd::Counted);
}

std::string PdfPictures::endPage() {
    if (onPage.empty()) return {};
    std::string lines = "/XObject\r\n<<\r\n";
    for (size_t i = 0; i < onPage.size(); ++i)
        lines += fmt::format("/Image{} {}\r\n", i + 1, PdfFile::reference(onPage[i]));
    onPage.clear();
    return lines + ">>\r\n";
}
