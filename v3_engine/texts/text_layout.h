// Arranges the letters of a text in lines, which are broken between words and aligned. Lengths are document units
// relative to the upper left corner of the frame.
#pragma once

#include <vector>

#include "v3_engine/texts/char_measure.h"

struct CV3TextLine {
    // Its characters, including the blanks where it is broken and the end of the paragraph.
    size_t first = 0, count = 0;
    size_t paragraph = 0;
    bool startsParagraph = true, endsParagraph = false;
    int64_t top = 0;
    int32_t height = 0, descent = 0; // of the largest letters; the descent is negative
    int64_t start = 0;               // x of its first letter
    int64_t stretch = 0;             // additional width of each blank
    size_t decided = 0;              // only changes of the text before this index can affect the line

    size_t End() const { return first + count; }
    int64_t Bottom() const { return top + height; }
    int64_t Baseline() const { return top + height + descent; }
    bool operator==(const CV3TextLine&) const = default;
};

class CV3TextLayout {
public:
    struct Space {
        int32_t width = 0, height = 0; // of the frame
        float emptySize = 12;          // in points; the size of lines without letters
        bool operator==(const Space&) const = default;
    };
    // The content must outlive the layout. Call Update() after each change of it.
    CV3TextLayout(const CV3TextContent& content, const CV3Mapper& mapper, const Space& space);

    // Describes a change of characters or their styles. Update() gives the same lines as a new layout, but computes
    // only those that differ. After a change of a paragraph's style, the change must include the whole paragraph.
    struct Change {
        size_t at = 0, removed = 0, added = 0;
        bool movesParagraphs = false; // the old or new characters contain ends of paragraphs
    };
    struct Rows { // relative to the top of the frame
        int64_t top = 0, bottom = 0;
    };
    Rows Update(const Change& change); // returns the rows that look different

    const Space& GetSpace() const { return space; }
    const CV3Mapper& GetMapper() const { return mapper; }
    const std::vector<CV3TextLine>& GetLines() const { return lines; } // always at least one
    bool IsTooLong() const { return lines.back().Baseline() > space.height; }

    // The start of each character, and the end of the last one.
    std::vector<int64_t> GetPositions(const CV3TextLine& line) const;
    // A place in the text is the index of the character behind it, or the number of characters at the end. The place at
    // which a line is broken belongs to the next line.
    const CV3TextLine& GetLineOf(size_t place) const;
    const CV3TextLine& GetLineAtY(int64_t y) const;
    enum class Behind { lastPlace, nextLine }; // the place for a point to the right of a broken line
    size_t GetPlaceAt(POINT point, Behind behind = Behind::lastPlace) const;
    struct Caret {
        int64_t x = 0, top = 0;
        int32_t height = 0;
    };
    Caret GetCaret(size_t place) const;                       // as high as the character before the place
    std::vector<RECT> GetAreas(size_t from, size_t to) const; // the areas of these characters, one for each line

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
