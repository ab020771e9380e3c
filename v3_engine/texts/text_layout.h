// Where the letters of a text stand in its frame: lines one below the other, broken at words and aligned. Lengths are
// document units from the frame's upper left corner.
#pragma once

#include <vector>

#include "v3_engine/texts/char_measure.h"

struct CV3TextLine {
    size_t first = 0, count = 0; // its characters: blanks where it is broken and the paragraph's end are among them
    size_t paragraph = 0;
    bool startsParagraph = true, endsParagraph = false;
    int64_t top = 0;
    int32_t height = 0, descent = 0; // of the largest letters; the second is negative
    int64_t start = 0;               // of its first letter
    int64_t stretch = 0;             // what each blank gets in addition
    size_t decided = 0;              // up to here a change of the text can change this line

    size_t End() const { return first + count; }
    int64_t Bottom() const { return top + height; }
    int64_t Baseline() const { return top + height + descent; }
    bool operator==(const CV3TextLine&) const = default;
};

class CV3TextLayout {
public:
    struct Space {
        int32_t width = 0, height = 0; // of the frame
        float emptySize = 12;          // points, of lines without letters
        bool operator==(const Space&) const = default;
    };
    // The content stays its owner's, who tells of each change.
    CV3TextLayout(const CV3TextContent& content, const CV3Mapper& mapper, const Space& space);

    // Some characters, or their looks, have changed. Gives the lines of a new layout, but only looks at those that
    // differ. Whoever changes the look of a paragraph names all of it.
    struct Change {
        size_t at = 0, removed = 0, added = 0;
        bool movesParagraphs = false; // ends of paragraphs are among them
    };
    struct Rows { // from the frame's top
        int64_t top = 0, bottom = 0;
    };
    Rows Update(const Change& change); // gives what looks different now

    const Space& GetSpace() const { return space; }
    const CV3Mapper& GetMapper() const { return mapper; }
    const std::vector<CV3TextLine>& GetLines() const { return lines; } // at least one
    bool IsTooLong() const { return lines.back().Baseline() > space.height; }

    // Where each character starts, and where the last one ends.
    std::vector<int64_t> GetPositions(const CV3TextLine& line) const;
    // Places in the text are those before a character, or behind the last one. Where a line is broken, its end is the
    // next one's start.
    const CV3TextLine& GetLineOf(size_t place) const;
    const CV3TextLine& GetLineAtY(int64_t y) const;
    enum class Behind { lastPlace, nextLine }; // what is right of a broken line
    size_t GetPlaceAt(POINT point, Behind behind = Behind::lastPlace) const;
    struct Caret {
        int64_t x = 0, top = 0;
        int32_t height = 0;
    };
    Caret GetCaret(size_t place) const;                       // as high as the letter before it
    std::vector<RECT> GetAreas(size_t from, size_t to) const; // that characters cover, line by line

    enum class Step { left, right, wordLeft, wordRight, lineStart, lineEnd, up, down, textStart, textEnd };
    size_t GetPlaceAfter(Step step, size_t place) const;

private:
    const CV3TextStyle& styleOf(size_t paragraph) const;
    CV3TextLine nextLine(const CV3TextLine* above, CV3CharMeasures& measures) const;
    int64_t topBelow(const CV3TextLine& above) const;
    void fill(CV3TextLine& line, CV3CharMeasures& measures) const;
    size_t placeAtX(const CV3TextLine& line, int64_t x, Behind behind = Behind::lastPlace) const;
    bool isWordStart(size_t place) const;

    const CV3TextContent& content;
    const CV3Mapper mapper;
    const Space space;
    std::vector<CV3TextLine> lines;
};
