// A font in the size, width and slant that it has on a device, with a cache of its letters. Sizes are in pixels and may
// be fractional. It is shared by all threads: lock it with hold() while using its letters.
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
    // Position of the first pixel relative to the origin on the baseline; top is measured downwards.
    int left = 0, top = 0;
    int width = 0, height = 0;
    std::vector<uint8_t> coverage; // 0 to 255, rows without padding
};

class SizedFont {
public:
    // Letters are rendered at four positions within a pixel in both directions.
    static constexpr int phases = 4;

    struct Letter {
        FontFace* face = nullptr; // another face than the font's own if that lacks the character
        uint32_t glyph = 0;
        double advance = 0;
        bool blank = false;
        std::array<std::unique_ptr<GlyphBitmap>, phases * phases> bitmaps;
    };

    struct Letters {
        std::array<Letter*, 0x180> quick{};
        std::unordered_map<uint32_t, Letter> all;
        std::map<std::pair<FontFace*, uint32_t>, Letter> glyphs; // glyphs that don't stand for a single character
        size_t bytes = 0;
        Letters() = default;
        Letters(const Letters&) = delete;
        ~Letters();
    };

    static std::shared_ptr<SizedFont> find(const LOGFONT& description, DeviceScale scale);
    SizedFont(const LOGFONT& description, DeviceScale scale);

    // Locks the letters. To draw them after the lock is released, keep a reference to `letters`: it keeps the letters
    // and their bitmaps alive.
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
    // Big letters aren't cached: each use renders only the part that is visible.
    bool isBig() const { return emSize * std::max(stretch, 1.0) > 256; }
    GlyphBitmap partOf(const Letter& letter, double x, double y, const RECT& visible) const; // relative to this origin
    // The outline with y upwards, scaled and turned, in 1/64 pixel. It uses the tags and contours of the shape.
    GlyphShape outline(const Letter& letter) const;

    double em() const { return emSize; }
    // The height of a line in whole pixels, as it is drawn.
    int height() const { return cellHeight; }
    int ascent() const { return cellAscent; }
    bool onWholePixels() const { return wholeAdvances; }
    double unit() const { return emSize / metrics().unitsPerEm; } // pixels per design unit
    double unitX() const { return unit() * stretch; }             // the same in the direction of the line
    double cosine() const { return cos; }
    double sine() const { return sin; } // positive if the text runs upwards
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
