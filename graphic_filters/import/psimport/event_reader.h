// Reads the lines in which psimport.ps tells what a document paints, and hands on one event after the other. Documents
// can write such lines too: whatever comes is read within its bounds, and what makes no sense is left out.
#pragma once

#include <deque>
#include <optional>
#include <span>
#include <string>
#include <unordered_map>

#include "graphic_filters/framework/memory_use.h"
#include "graphic_filters/import/psimport/color_space.h"
#include "graphic_filters/import/psimport/image_cells.h"
#include "graphic_filters/import/psimport/paint_events.h"

class EventReader {
public:
    // What has to be kept until the document ends counts as used.
    explicit EventReader(MemoryUse& memory)
        : memory(memory) {}
    void tell(PaintListener& who) { listener = &who; }

    // Bytes as they come. False when there is no sense in going on: a line without end.
    bool take(std::span<const uint8_t> bytes);
    void finish(); // nothing more comes

    bool hasEnded() const { return ended; }                // the document ran to its end
    const std::string& problem() const { return failure; } // of the document's program; empty: none

private:
    // A font as far as it has been told.
    struct OpenFont {
        const Font* font = nullptr;
        size_t bytes = 1; // of each code
        double units = 1; // from those of its matrix to those of glyphs
        std::unordered_map<int, const Glyph*> glyphs;
    };
    // Of the next text: what is added to its advances, or takes their place.
    struct Spacing {
        Matrix units;
        double x = 0, y = 0, characterX = 0, characterY = 0;
        int character = -1; // which also gets the second pair
        int which = 0;      // 1 x, 2 y, 3 both in turn
        std::vector<double> moves;
    };
    struct KnownClip {
        const Clip* clip = nullptr;
        const Transfer* transfer = nullptr; // null: colours stay as they are
    };
    struct OpenCell { // what paints goes into the innermost one
        Cell* cell = nullptr;
        int number = 0; // of the pattern or the font
        int code = -1;  // of the glyph; patterns have none
    };

    void line(std::string_view text);
    bool readPath(char kind, EventLine& line);
    void readClip(EventLine& line, bool isEvenOdd);
    void readTransfer(EventLine& line);
    void readFill(EventLine& line, bool isEvenOdd);
    void readStroke(EventLine& line);
    void readFont(EventLine& line);
    void readGlyph(EventLine& line);
    void readSpacing(EventLine& line, bool replaces);
    void readText(EventLine& line);
    void placeGlyphs(TextEvent& event, const OpenFont& font, const Bytes& codes, const RealPoint& start);
    void readImage(EventLine& line);
    void readMask(EventLine& line);
    void readMaskOfImage(EventLine& line);
    void takeData(std::span<const uint8_t> bytes);
    void readGradient(EventLine& line);
    void readPatternGradient(EventLine& line);
    void beginCell(EventLine& line, bool isGlyph);
    void endCell(EventLine& line);
    Ink readInk(EventLine& line);
    void readSpace(EventLine& line);
    const Clip* readClipNumber(EventLine& line); // and what it makes of colours
    void readPaper(char kind, EventLine& line);
    void finishImage();
    void paint(PaintEvent event);

    // Gives the part its lasting place. What it points to counts as "more".
    template <typename Part>
    Part& keep(std::deque<Part>& parts, Part part, size_t more = 0) {
        memory.add(sizeof part + perPart + more);
        return parts.emplace_back(std::move(part));
    }
    static constexpr size_t perPart = 100; // to find it by its number

    MemoryUse& memory;
    PaintListener* listener = nullptr;
    std::string begun;   // the start of a line whose end hasn't come yet
    size_t dataLeft = 0; // of a picture's piece that is coming
    Outline path;
    Spacing spacing;
    const Transfer* transfer = nullptr; // of the line's clip

    // Events point into these, also on other threads: nothing that stands there changes or moves.
    std::deque<Clip> clips;
    std::deque<Transfer> transfers;
    std::deque<Font> fonts;
    std::deque<Glyph> glyphs;
    std::deque<Cell> cells;
    // What lines name by numbers.
    std::unordered_map<int, KnownClip> knownClips;
    std::unordered_map<int, OpenFont> knownFonts;
    std::unordered_map<int, const Cell*> knownPatterns;
    std::unordered_map<int, std::shared_ptr<const ColorSpace>> knownSpaces;
    std::vector<OpenCell> openCells;

    std::optional<ImageSamples> image; // whose data is coming
    std::optional<ImageMask> mask;     // of the next image
    ImageEvent imageEvent;
    const Transfer* imageTransfer = nullptr;
    bool ended = false;
    std::string failure;
};
