// The tree of a PDF file's pages, with at most six children at each node. A node is written as soon as it is full.
#pragma once

#include <array>

#include "graphic_filters/export/pdfexport/pdf_file.h"

class PageTree {
public:
    explicit PageTree(PdfFile& file)
        : file(file) {}

    int addPage(); // returns the number of its object
    int parent() const { return levels[0].object; }
    int finish(); // returns the number of the root's object

private:
    struct Knot {
        int object = 0;
        std::vector<int> children;
        int pages = 0;
    };
    void hang(size_t level, int child);
    void lift(size_t level); // appends the node to one of the next level
    void write(size_t level);

    PdfFile& file;
    std::array<Knot, 10> levels; // the first level has the parents of pages
};
