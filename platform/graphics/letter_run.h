// Letters with their places on the device, as a context hands them to its sink.
#pragma once

#include <string>

#include "platform/graphics/text_line.h"

struct DevicePoint {
    double x = 0, y = 0; // pixels from the left and top edge of pixel 0, 0
};

class LetterRun : public TextRun {
public:
    LetterRun(TextLine line, std::string_view text, DevicePoint start)
        : line(std::move(line))
        , text(text)
        , start(start) {}

    const TextLine line;
    const std::string_view text;
    const DevicePoint start; // on the baseline

    DevicePoint origin(size_t index) const {
        const double along = line.places[index].left, down = line.places[index].down;
        const double sine = line.font->sine(), cosine = line.font->cosine();
        return {start.x + along * cosine + down * sine, start.y - along * sine + down * cosine};
    }

    void makeImages(); // for sinks that draw pixels
    size_t count() const override { return images.size(); }
    GlyphImage image(size_t index) const override { return images[index]; }

private:
    std::vector<GlyphImage> images;
};
