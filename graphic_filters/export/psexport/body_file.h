// The pages of a PostScript document. They are kept in a temporary file, because the document's beginning is known only
// at the end.
#pragma once

#include <initializer_list>
#include <span>
#include <string>

#include "graphic_filters/driver_support/operation.h"
#include "graphic_filters/framework/output_file.h"

class BodyFile {
public:
    int open(); // returns 0 or driverFile, like the other functions with results

    void add(std::string_view bytes);
    void line(std::string_view text);
    void points(std::span<const RealPoint> points, std::string_view operation); // in points, with four decimal places
    void points(std::initializer_list<RealPoint> list, std::string_view operation) {
        points(std::span(list.begin(), list.size()), operation);
    }

    uint64_t position() const { return written + text.size(); }
    void overwrite(uint64_t position, std::string_view bytes);
    void clear();
    int copyTo(OutputFile& output);
    int error() const { return failure; }

private:
    void flush();

    File file;
    std::string text; // not written to the file yet
    uint64_t written = 0;
    int failure = 0;
};
