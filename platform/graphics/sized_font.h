// A font at the size, width and slope it has on a device, with the letters made so far. Sizes are pixels and may be
// fractional. Shared by all threads that draw with it: hold() it while asking for letters.
#pragma once

#include <algorithm>
#include <array>
#include <map>
#include <memory>
#include <mutex>
#include <unordered_map>
#include <vector>

#include "platform/graphics/font.h"
#include "platform/graphics/font_index.h"

struct GlyphBitmap {
    int left = 0, top = 0; // of the first pixel from the origin on the baseline; top counts downwards
    int width = 0, height = 0;
    std::vector<uint8_t> coverage; // 0 to 255, rows without padding
};

class SizedFont {
public:
    // Letters start at quarters of a pixel in both directions.
    static constexpr int phases = 4;

    struct Letter {
        FontFace* face = nullptr; // another than the font's own where that lacks the character
        uint32_t glyph = 0;
        double advance = 0;
        bool blank = false;
        std::array<std::unique_ptr<GlyphBitmap>, phases * phases> bitmaps;
    };

    struct Letters {
        std::array<Letter*, 0x180> quick{};
        std::unordered_map<uint32_t, Letter> all;
        std::map<std::pair<FontFace*, uint32_t>, Letter> glyphs; // those that no single character stands for
        size_t bytes = 0;
        Letters() = default;
        Letters(const Letters&) = delete;
        ~Letters();
    };

    static std::shared_ptr<SizedFont> find(const LOGFONT& description, DeviceScale scale);
    SizedFont(const LOGFONT& description, DeviceScale scale);

    // Letters are asked for while it is held. They and their bitmaps live on as long as somebody keeps "letters", also
    // when the lock is gone: nobody draws under it.
    struct Held {
        std::unique_lock<std::mutex> guard;
        std::shared_ptr<Letters> letters;
    };
    Held hold();
    Letter& letter(uint32_t character) {
        if (character < letters->quick.size() && letters->quick[character]) return *letters->quick[character];
        return findLetter(character);
    }
    Letter& glyph(FontFace& face, uint32_t glyph);
    const GlyphBitmap& bitmap(Letter& letter, int phaseX, int phaseY) {
        auto& made = letter.bitmaps[size_t(phaseY * phases + phaseX)];
        return made ? *made : makeBitmap(letter, phaseX, phaseY);
    }
    // Big letters are made for each use, as much of them as is seen.
    bool isBig() const { return emSize * std::max(stretch, 1.0) > 256; }
    GlyphBitmap partOf(const Letter& letter, double x, double y, const RECT& visible) const; // from an origin there
    // The outline with y up, scaled and turned, in 1/64 pixel. Its tags and contours are the shape's.
    GlyphShape outline(const Letter& letter) const;

    double em() const { return emSize; }
    // The cell that a line takes up, in whole pixels as it is drawn.
    int height() const { return cellHeight; }
    int ascent() const { return cellAscent; }
    bool onWholePixels() const { return wholeAdvances; }
    double unit() const { return emSize / metrics().unitsPerEm; } // pixels for a design unit
    double unitX() const { return unit() * stretch; }             // the same along the line
    double cosine() const { return cos; }
    double sine() const { return sin; } // positive = upwards
    bool turned() const { return sin != 0 || cos != 1; }
    const FaceMetrics& metrics() const;
    const MatchedFace& match() const { return matched; }

private:
    Letter& findLetter(uint32_t character);
    const GlyphBitmap& makeBitmap(Letter& letter, int phaseX, int phaseY);

    MatchedFace matched;
    double emSize = 12, stretch = 1, sin = 0, cos = 1;
    int cellHeight = 15, cellAscent = 12;
    bool wholeAdvances = false;
    std::mutex lock;
    std::shared_ptr<Letters> letters = std::make_shared<Letters>();
};
