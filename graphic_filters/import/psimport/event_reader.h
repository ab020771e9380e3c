// Reads the lines in which psimport.ps tells what a document paints, and hands on one event after the other. Documents
// can write such lines too: whatever comes is read within its bounds, and what makes no sense is left out.
#pragma once

#include <optional>
#include <span>
#include <string>

#include "graphic_filters/import/psimport/image_cells.h"
#include "graphic_filters/import/psimport/paint_events.h"

class EventReader {
public:
    explicit EventReader(PaintListener& listener)
        : listener(listener) {}

    // Bytes as they come. False when there is no sense in going on: a line without end.
    bool take(std::span<const uint8_t> bytes);
    void finish(); // nothing more comes

    bool hasEnded() const { return ended; }                // the document ran to its end
    const std::string& problem() const { return failure; } // of the document's program; empty: none

private:
    void line(std::string_view text);
    bool readPath(char kind, EventLine& line);
    void readClip(EventLine& line, bool isEvenOdd);
    void readFill(EventLine& line, bool isEvenOdd);
    void readStroke(EventLine& line);
    void readFont(EventLine& line);
    void readGlyph(EventLine& line);
    void readSpacing(EventLine& line, bool replaces);
    void readText(EventLine& line);
    void readImage(EventLine& line);
    void readMask(EventLine& line);
    void readMaskOfImage(EventLine& line);
    void takeData(const Bytes& bytes);
    void readGradient(EventLine& line);
    void readPatternGradient(EventLine& line);
    void beginCell(EventLine& line, bool isGlyph);
    void endCell(EventLine& line);
    Ink readInk(EventLine& line);
    int readClipNumber(EventLine& line);
    void endPage(EventLine& line);
    void finishImage();
    void paint(PaintEvent event);

    PaintListener& listener;
    PaintTables tables;
    std::string begun; // the start of a line whose end hasn't come yet
    Path path;
    Spacing spacing;

    struct OpenCell { // what paints goes into the innermost one
        std::shared_ptr<Cell> cell;
        int number = 0; // of the pattern or the font
        int code = -1;  // of the glyph; patterns have none
    };
    std::vector<OpenCell> cells;

    std::optional<ImageSamples> image; // whose data is coming
    std::optional<ImageMask> mask;     // of the next image
    ImageEvent imageEvent;
    bool ended = false;
    std::string failure;
};
