// Measures the characters of frame texts.
#pragma once

#include <optional>

#include "v3_engine/document/text_metrics.h"
#include "v3_engine/geometry/mapper.h"
#include "v3_engine/texts/text_content.h"

// In document units. The bearings are negative if the letter extends beyond its box. The descent is always negative.
struct CV3CharSize {
    int32_t advance = 0, height = 0, leftBearing = 0, rightBearing = 0, descent = 0;
};

class CV3CharMeasure {
public:
    CV3CharMeasure(const CV3TextStyle& style, const CV3Mapper& mapper);

    const int32_t height, descent;
    int32_t GetAdvance(uint8_t code) const;
    CV3CharSize operator()(uint8_t code) const;

private:
    CV3CharMeasure(const CV3TextStyle& style, const CV3Mapper& mapper, std::shared_ptr<const CV3FontMetrics> metrics);
    const CV3FontMetrics::Width& widthOf(uint8_t code) const;
    int32_t scaled(int32_t value) const;

    const CV3Mapper& mapper;
    const double size;
    const std::shared_ptr<const CV3FontMetrics> metrics;
};

// For measuring characters in a row: the font is only looked up when the style changes.
class CV3CharMeasures {
public:
    explicit CV3CharMeasures(const CV3Mapper& mapper)
        : mapper(mapper) {}
    const CV3CharMeasure& For(const CV3TextChar& character);

private:
    const CV3Mapper& mapper;
    std::optional<CV3CharMeasure> measure;
    uint32_t handle = 0; // handle of the present style
};

// A character as it is stored in files and on the clipboard. Readers ignore the stored size.
struct CV3StoredChar {
    CV3StoredChar() = default;
    CV3StoredChar(const CV3TextChar& character, CV3CharMeasures& measures)
        : code(character.code)
        , size(measures.For(character)(character.code))
        , style(character.style.GetHandle()) {}

    uint8_t code = 0, unused[3] = {};
    CV3CharSize size;
    uint32_t startsWord = 0, style = 0;
};
static_assert(sizeof(CV3StoredChar) == 32);

// For characters whose style is missing.
const CV3TextStyle& plainTextStyle();
