// Pictures stand in the file as objects of their own, which pages name.
#pragma once

#include "graphic_filters/export/pdfexport/pdf_file.h"
#include "graphic_filters/framework/export_settings.h"

class PdfPictures {
public:
    PdfPictures(PdfFile& file, const PdfSettings& settings)
        : file(file)
        , settings(settings) {}

    std::string reserve(); // the next picture's name on the page
    // Its rows follow, and until the end nothing else may be written. The data of the cells don't count.
    void begin(const Cells& shape, const Palette& palette);
    bool isOpen() const { return object != 0; }
    void add(const Cells& rows);
    void end();

    std::string endPage(); // its entry among the page's resources; "" without any

private:
    void writePalette();

    PdfFile& file;
    const PdfSettings& settings;
    std::vector<int> onPage;                 // objects
    int object = 0, length = 0, palette = 0; // of the picture that is being written; 0: it has none
    Palette colors{};
    Cells shape;
};
