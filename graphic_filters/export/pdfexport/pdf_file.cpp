/*
 * Writes the numbered objects of a PDF file and finally the table of their positions. A number
 * from reserve() can be used in references before its object is written between open() and
 * close(), so the order of objects is free. Bytes of a stream pass through an encoder if there is
 * one. Call finish() last, as it needs the place of every object.
 */
#include "graphic_filters/export/pdfexport/pdf_file.h"

#include "platform/base/bytes.h"

#include <fmt/format.h>

using namespace std::string_view_literals;

void PdfFile::begin() {
    output.write("%PDF-1.1\r\n%\xE2\xE3\xCF\xD3\0\0\0\r\n"sv); // shows other programs that this isn't a text file
}

int PdfFile::reserve() {
    // The place stays 0 until open() sets it. Numbers start at 1, since entry 0 of the table is
    // reserved by the format.
    places.push_back(0);
    return int(places.size());
}

void PdfFile::line(std::string_view text) {
    output.write(text);
    output.write("\r\n");
}

std::string PdfFile::reference(int object) { return fmt::format("{} 0 R", object); }

void PdfFile::open(int object) {
    places[size_t(object) - 1] = output.position();
    line(fmt::format("{} 0 obj", object));
}

void PdfFile::close() { line("endobj"); }

void PdfFile::write(std::string_view bytes) {
    if (!encoder) {
        output.write(bytes);
        return;
    }
    encoder->add(asBytes(bytes), packed);
    output.write(packed.data(), packed.size());
    packed.clear();
}

void PdfFile::openStream(std::unique_ptr<Encoder> wanted) {
    line("stream");
    streamStart = output.position();
    encoder = std::move(wanted);
}

void PdfFile::closeStream(int length, LineEnd lineEnd) {
    const bool isPacked = encoder != nullptr;
    // The encoder may still hold bytes that belong to the stream and its length.
    if (encoder) encoder->end(packed);
    output.write(packed.data(), packed.size());
    packed.clear();
    encoder.reset();
    // A counted line end is part of the length. For packed data without one, it's added after
    // counting, so that "endstream" still starts a line.
    if (lineEnd == LineEnd::Counted) line("");
    const uint64_t bytes = output.position() - streamStart;
    if (isPacked && lineEnd == LineEnd::None) line("");
    line("endstream");
    close();
    // The length is known only now, so it gets an object of its own, which the stream's dictionary
    // could already refer to.
    open(length);
    line(std::to_string(bytes));
    close();
}

void PdfFile::finish(int catalog, int information) {
    const uint64_t start = output.position();
    std::string table = fmt::format("xref\r0 {}\r0000000000 65535 f\r\n", places.size() + 1);
    // Readers jump straight to an entry, so each must have exactly 20 bytes, with ten digits for
    // the position.
    for (uint64_t place : places)
        fmt::format_to(std::back_inserter(table), "{:010} 00000 n\r\n", place);
    fmt::format_to(std::back_inserter(table),
                   "trailer\r\n<<\r\n/Size {}\r/Info {}\r\n/Root {}\r\n>>\r\nstartxref\r{}\r%%EOF\r", places.size() + 1,
                   reference(information), reference(catalog), start);
    output.write(table);
}
