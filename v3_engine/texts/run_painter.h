// Paints consecutive letters of one style: as text if the device keeps text, else as outlines.
#pragma once

#include <map>
#include <memory>

#include "v3_engine/painting/painter.h"
#include "v3_engine/texts/char_measure.h"

class V3FillPack;

struct V3TextRun { // in document units
    double baseline;
    std::string codes;          // bytes in the code page of the style
    std::vector<double> starts; // the start of each letter, and the end of the last one
};

class V3RunPainter {
public:
    // On the screen, letters that are too small to be read can be painted as bars.
    enum class Tiny { bars, letters };
    V3RunPainter(CV3Painter& painter, const CV3Mapper& mapper, Tiny tiny)
        : painter(painter)
        , mapper(mapper)
        , tiny(tiny) {}
    void Draw(const V3TextRun& run, const CV3TextStyle& style); // the style must outlive this object

private:
    class Letters;
    bool drawAsText(const V3TextRun& run, const Letters& letters, double unit, const V3FillPack& fill) const;
    void drawOutlines(const V3TextRun& run, Letters& letters, double unit, const V3FillPack& fill) const;
    void drawRules(const V3TextRun& run, const CV3TextStyle& style, double em, const V3FillPack& fill) const;
    void drawBars(const V3TextRun& run, const CV3CharMeasure& measure) const;

    CV3Painter& painter;
    const CV3Mapper& mapper;
    const Tiny tiny;
    std::map<const CV3TextStyle*, std::shared_ptr<Letters>> lettersOf;
};
