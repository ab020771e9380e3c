// Reads the lines that psimport.ps writes about everything that a document paints, and passes one event after the other
// to the listener. Documents can write such lines too, so all values are checked, and invalid lines are ignored.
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
    // Data that is kept until the document ends is added to `memory`.
    explicit EventReader(MemoryUse& memory)
        : memory(memory) {}
    void tell(PaintListener& who) { listener = &who; }

    // Takes the output in pieces of any size. False if the rest is useless, because a line doesn't end.
    bool take(std::span<const uint8_t> bytes);
    void finish(); // to be called at the end of the output

    bool hasEnded() const { return ended; } // the document ran to its end
    // The error message of the document's program; empty: no error.
    const std::string& problem() const { return failure; }

private:
    // A font whose definition may still be incomplete.
    struct OpenFont {
        const Font* font = nullptr;
        size_t bytes = 1; // per character code
        double units = 1; // from the units of the font's matrix to those of its glyphs
        std::unordered_map<int, const Glyph*> glyphs;
    };
    // For the next text: added to the advances of its glyphs, or replaces them.
    struct Spacing {
        Matrix units;
        double x = 0, y = 0, characterX = 0, characterY = 0;
        int character = -1; // the code that also gets characterX and characterY
        int which = 0;      // the coordinates in `moves`: 1 x, 2 y, 3 both in turn
        std::vector<double> moves;
    };
    struct KnownClip {
        const Clip* clip = nullptr;
        const Transfer* transfer = nullptr; // null: colours stay unchanged
    };
    struct OpenCell { // a pattern or glyph that is being defined; painted objects go into the innermost one
        Cell* cell = nullptr;
        int number = 0; // the number of the pattern or font
        int code = -1;  // the character code of the glyph; -1: a pattern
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
    const Clip* readClipNumber(EventLine& line); // also sets `transfer`
    void readPaper(char kind, EventLine& line);
    void finishImage();
    void paint(PaintEvent event);

    // Stores a part at a permanent address. `more` is the memory that it uses besides its own size.
    template <typename Part>
    Part& keep(std::deque<Part>& parts, Part part, size_t more = 0) {
        memory.add(sizeof part + perPart + more);
        return parts.emplace_back(std::move(part));
    }
    static constexpr size_t perPart = 100; // for finding it by its number

    MemoryUse& memory;
    PaintListener* listener = nullptr;
    std::string begun;   // the beginning of an incomplete line
    size_t dataLeft = 0; // bytes of the current piece of picture data that are still to come
    Outline path;
    Spacing spacing;
    const Transfer* transfer = nullptr; // that of the clip read last

    // Events point to these, also on other threads, so stored elements never change or move.
    std::deque<Clip> clips;
    std::deque<Transfer> transfers;
    std::deque<Font> fonts;
    std::deque<Glyph> glyphs;
    std::deque<Cell> cells;
    // By the numbers that are used in lines.
    std::unordered_map<int, KnownClip> knownClips;
    std::unordered_map<int, OpenFont> knownFonts;
    std::unordered_map<int, const Cell*> knownPatterns;
    std::unordered_map<int, std::shared_ptr<const ColorSpace>> knownSpaces;
    std::vector<OpenCell> openCells;

    std::optional<ImageSamples> image; // the picture whose data is coming
    std::optional<ImageMask> mask;     // for the next picture
    ImageEvent imageEvent;
    const Transfer* imageTransfer = nullptr;
    bool ended = false;
    std::string failure;
};
