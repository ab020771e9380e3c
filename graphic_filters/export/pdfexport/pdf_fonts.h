// The fonts of a PDF file. They aren't embedded: readers have fourteen standard fonts, and others must be installed.
#pragma once

#include "graphic_filters/driver_support/font_table.h"
#include "graphic_filters/driver_support/letter_widths.h"
#include "graphic_filters/export/pdfexport/pdf_file.h"

class PdfFonts {
public:
    struct Font {
        int key = 0; // the text font that it replaces (TextFontIndex); pages call the font "/F" and this number
        std::string name;
        int family = 0;
        LetterWidths widths;                    // of installed fonts only
        FontStretch stretch;                    // if the font replaces another one
        double capitals = 0.8, descent = 0.25;  // in parts of the ascent
        double capitalHeight = ::capitalHeight; // in parts of the em
        int object = 0;                         // 0 until it is written
        bool isInstalled = false, isOnPage = false;
        void measure(const TextRun& run, const FontTable& fonts);
    };
    // Adds the font to the resources of the current page.
    const Font& use(const TextRun& run, const FontTable& fonts);

    void write(PdfFile& file);          // the fonts that aren't written yet
    std::string endPage(bool hasImage); // the font entry of the page's resources; "" if there is none

private:
    static Font fontFor(int textFont, const FontTable& fonts);
    std::vector<Font> all;
};
