// Pages hang in a tree with at most six at each knot. Knots are written as soon as they are full.
#pragma once

#include <array>

#include "graphic_filters/export/pdfexport/pdf_file.h"

class PageTree {
public:
    explicit PageTree(PdfFile& file)
        : file(file) {}

    int addPage(); // its object
    int parent() const { return levels[0].object; }
    int finish(); // the object of the root

private:
    struct Knot {
        int object = 0;
        std::vector<int> children;
        int pages = 0;
    };
    void hang(size_t level, int child);
    void lift(size_t level); // onto the one above
    void write(size_t level);

    PdfFile& file;
    std::array<Knot, 10> levels; // the pages' own knot first
};
