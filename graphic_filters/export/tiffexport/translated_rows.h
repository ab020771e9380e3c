// Changes the colours of a picture according to the user's settings, the white background included.
#pragma once

#include "graphic_filters/export/tiffexport/pixel_rows.h"
#include "graphic_filters/geometry/colors.h"

// Wraps another row source and translates each row when it is asked for. The source is held by
// reference and must outlive this object. Its rows must have three bytes per pixel, in the order
// red, green, blue.
class TranslatedRows : public PixelRows {
public:
    TranslatedRows(PixelRows& source, ColorTranslation translation)
        : source(source)
        , translation(translation)
        , colors(size_t(source.size().cx) * 3) {}
    SIZE size() const override { return source.size(); }
    const uint8_t* row(int y) override {
        const uint8_t* from = source.row(y);
        for (size_t i = 0; i < colors.size(); i += 3) {
            const COLORREF color = translated(RGB(from[i], from[i + 1], from[i + 2]), translation);
            for (size_t part = 0; part < 3; ++part)
                colors[i + part] = uint8_t(color >> 8 * part);
        }
        // The buffer is reused, so a returned row is valid until the next call.
        return colors.data();
    }

private:
    PixelRows& source;
    const ColorTranslation translation;
    std::vector<uint8_t> colors;
};
