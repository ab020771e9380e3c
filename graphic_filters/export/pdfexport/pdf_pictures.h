// The pictures of a PDF file. Each is an object of its own, which pages refer to by name.
#pragma once

#include "graphic_filters/export/pdfexport/pdf_file.h"
#include "graphic_filters/framework/export_settings.h"

class PdfPictures {
public:
    PdfPictures(PdfFile& file, const PdfSettings& settings)
        : file(file)
        , settings(settings) {}

    std::string reserve(); // returns the next picture's name on the current page
    // Begins the picture that was reserved last; add() brings its rows. Until end(), nothing else may be written to the
    // file. The data of `shape` is ignored.
    void begin(const Cells& shape, const Palette& palette);
    bool isOpen() const { return object != 0; }
    void add(const Cells& rows);
    void end();

    std::string endPage(); // the picture entry of the page's resources; "" if there is none

private:
    void writePalette();

    PdfFile& file;
    const PdfSettings& settings;
    std::vector<int> onPage;                 // the objects of the current page's pictures
    int object = 0, length = 0, palette = 0; // of the picture that is being written; 0: none
    Palette colors{};
    Cells shape;
};
