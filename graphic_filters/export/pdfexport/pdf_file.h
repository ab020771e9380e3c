// The objects of a PDF file, each written once and in its final form. Their places follow at the end.
#pragma once

#include <memory>

#include "graphic_filters/export/encoders/encoder.h"
#include "graphic_filters/framework/output_file.h"

class PdfFile {
public:
    explicit PdfFile(OutputFile& output)
        : output(output) {}

    void begin(); // with the version
    void finish(int catalog, int information);

    int reserve(); // the number of an object that comes later
    void open(int object);
    void close();
    void line(std::string_view text); // of the opened object
    void write(std::string_view bytes);
    static std::string reference(int object);

    // The data of an opened object: what is written until its end, packed if there is an encoder. Their length becomes
    // an object of its own, since it is known only when they are there.
    enum class LineEnd { None, Counted }; // behind the data
    void openStream(std::unique_ptr<Encoder> encoder);
    void closeStream(int length, LineEnd lineEnd = LineEnd::None);

    int error() const { return output.write(nullptr, 0); }

private:
    OutputFile& output;
    std::vector<uint64_t> places; // of the objects, from 1; 0: it never came
    uint64_t streamStart = 0;
    std::unique_ptr<Encoder> encoder; // of the stream
    PackedBytes packed;
};
