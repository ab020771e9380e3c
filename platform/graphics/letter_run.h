// The letters of a text with their places on the device. A context passes them to its sink.
#pragma once

#include <string>

#include "platform/geometry/real_point.h"
#include "platform/graphics/text_line.h"

class LetterRun : public TextRun {
public:
    LetterRun(TextLine line, std::string_view text, RealPoint start)
        : line(std::move(line))
        , text(text)
        , start(start) {}

    const TextLine line;
    const std::string_view text;
    const RealPoint start; // on the baseline, in pixels from the upper left corner of pixel (0, 0)

    RealPoint origin(size_t index) const {
        const double along = line.places[index].left, down = line.places[index].down;
        const double sine = line.font->sine(), cosine = line.font->cosine();
        return {start.x + along * cosine + down * sine, start.y - along * sine + down * cosine};
    }

    void makeImages(); // needed only by sinks that draw pixels
    size_t count() const override { return images.size(); }
    GlyphImage image(size_t index) const override { return images[index]; }

private:
    std::vector<GlyphImage> images;
};
