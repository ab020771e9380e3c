// The fonts that a document names. Readers bring them: fourteen come with each, others have to be installed.
#pragma once

#include "graphic_filters/driver_support/font_table.h"
#include "graphic_filters/driver_support/letter_widths.h"
#include "graphic_filters/export/pdfexport/pdf_file.h"

class PdfFonts {
public:
    struct Font {
        int key = 0; // the text font that it stands for; pages call it "/F" and the key
        std::string name;
        int family = 0;
        LetterWidths widths;                    // of installed fonts
        FontStretch stretch;                    // of those that stand in for another one
        double capitals = 0.8, descent = 0.25;  // in parts of the ascent
        double capitalHeight = ::capitalHeight; // in parts of the em
        int object = 0;                         // once it is written
        bool isInstalled = false, isOnPage = false;
        void measure(const TextRun& run, const FontTable& fonts);
    };
    // From now on the page's resources list it.
    const Font& use(const TextRun& run, const FontTable& fonts);

    void write(PdfFile& file);          // those that the page has brought
    std::string endPage(bool hasImage); // its entry among the page's resources; "" without any

private:
    static Font fontFor(int textFont, const FontTable& fonts);
    std::vector<Font> all;
};
