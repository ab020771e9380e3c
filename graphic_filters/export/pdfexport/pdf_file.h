// Writes the objects of a PDF file, each once and in its final form, and at the end the table of their positions.
#pragma once

#include <memory>

#include "graphic_filters/export/encoders/encoder.h"
#include "graphic_filters/framework/output_file.h"

class PdfFile {
public:
    explicit PdfFile(OutputFile& output)
        : output(output) {}

    void begin(); // writes the header
    void finish(int catalog, int information);

    int reserve(); // returns the number of an object that will be written later
    void open(int object);
    void close();
    void line(std::string_view text); // adds to the open object
    void write(std::string_view bytes);
    static std::string reference(int object);

    // The open object's stream: everything that is written until closeStream(), encoded if there is an encoder. Its
    // length becomes an object of its own, `length`, because it is known only at the end.
    enum class LineEnd { None, Counted }; // the line end behind the data; Counted: its length includes it
    void openStream(std::unique_ptr<Encoder> encoder);
    void closeStream(int length, LineEnd lineEnd = LineEnd::None);

    int error() const { return output.write(nullptr, 0); }

private:
    OutputFile& output;
    std::vector<uint64_t> places; // of the objects, from 1; 0: not written
    uint64_t streamStart = 0;
    std::unique_ptr<Encoder> encoder; // of the open stream
    PackedBytes packed;
};
