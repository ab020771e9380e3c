/*
 * Finds or makes a font for a description and scale, and renders its letters on demand. The
 * constructor derives size, stretch and rotation from the matched face; findLetter() then chooses
 * face, glyph and advance, and outline() applies the geometry. Small letters are cached as bitmaps
 * by makeBitmap(), while partOf() renders a visible piece without caching. Both end in
 * coverageOf(). Letters may be looked up and bitmaps made only while the lock from hold() is held.
 */
#include "platform/graphics/sized_font.h"

#include <algorithm>
#include <atomic>
#include <cmath>
#include <list>
#include <numbers>

#include "platform/graphics/bitmap.h"
#include "platform/graphics/fixed.h"
#include "platform/graphics/scale.h"

#include FT_OUTLINE_H

namespace {
// Limits of the cached letters: of a single font, and of all fonts together, of which each may always keep
// `littleBytes`. Big letters are rendered again when needed.
constexpr size_t mostCachedBytes = 8 << 20, mostBytesOfAll = 32 << 20, littleBytes = 1 << 18;
// makeBitmap() adds to it and the destructor of Letters subtracts, so letters that a drawing still
// holds count until it lets go of them.
std::atomic<size_t> bytesOfAll = 0;
constexpr size_t mostBitmapBytes = 64 << 20;
// Em size in pixels up to which letters are placed on whole pixels: interface texts at all scales.
constexpr double snappedUpTo = 24.5;

// Control characters that have no glyph.
bool isInvisible(uint32_t character) {
    return character < 0x20 || (character >= 0x7F && character < 0xA0) || character == 0xAD ||
           (character >= 0x200B && character <= 0x200F) || (character >= 0x2028 && character <= 0x202E) ||
           (character >= 0x2060 && character <= 0x2069) || (character >= 0xFE00 && character <= 0xFE0F) ||
           character == 0xFEFF;
}
} // namespace

std::shared_ptr<SizedFont> SizedFont::find(const LOGFONT& description, DeviceScale scale) {
    struct Entry {
        LOGFONT description;
        DeviceScale scale;
        std::shared_ptr<SizedFont> font;
    };
    static std::mutex lock;
    // Allocated and never deleted, so it can still be used while other static objects are
    // destroyed at exit. A font dropped from the list lives on as long as someone holds it.
    static auto* recent = new std::list<Entry>; // the most recently used first
    constexpr size_t most = 48;

    std::lock_guard guard(lock);
    auto found = std::ranges::find_if(
        *recent, [&](const Entry& entry) { return entry.scale == scale && entry.description == description; });
    if (found != recent->end()) {
        recent->splice(recent->begin(), *recent, found);
    } else {
        recent->push_front({description, scale, std::make_shared<SizedFont>(description, scale)});
        if (recent->size() > most) recent->pop_back();
    }
    return recent->front().font;
}

SizedFont::SizedFont(const LOGFONT& description, DeviceScale scale)
    : matched(matchFace(description)) {
    const FaceMetrics& face = metrics();
    const double cell = face.ascent + face.descent;
    // A positive height is that of the whole cell and a negative one is the em size itself. With
    // ascent 900, descent 300 and 1000 units per em, height 24 gives an em of 20 pixels, and so
    // does -20 at scale 1.
    if (description.lfHeight > 0)
        emSize = description.lfHeight * scale.y * face.unitsPerEm / cell;
    else
        emSize = (description.lfHeight < 0 ? -double(description.lfHeight) : px(12)) * scale.y;
    // Keeps the size above zero, since the stretch is divided by a value derived from it.
    emSize = std::clamp(emSize, 1.0 / 64, 1e6);
    if (description.lfWidth != 0 && face.averageWidth > 0)
        stretch = std::abs(double(description.lfWidth)) * scale.x / (face.averageWidth * unit());
    cellHeight = int(std::lround(cell * unit()));
    cellAscent = int(std::lround(face.ascent * unit()));
    // The angle is in tenths of a degree. Full turns are skipped so that sine and cosine stay
    // exactly 0 and 1, which turned() compares.
    if (description.lfEscapement % 3600 != 0) {
        const double angle = description.lfEscapement % 3600 * std::numbers::pi / 1800;
        sin = std::sin(angle);
        cos = std::cos(angle);
    }
    // Each letter of an interface text is placed on a whole pixel, so that equal letters look equal and widths add up.
    wholeAdvances = matched.interface && !turned() && stretch == 1 && emSize <= snappedUpTo;
}

const FaceMetrics& SizedFont::metrics() const {
    static const FaceMetrics none{.ascent = 800, .descent = 200, .averageWidth = 500};
    return matched.face ? matched.face->metrics() : none;
}

SizedFont::Letters::~Letters() { bytesOfAll -= bytes; }

SizedFont::Held SizedFont::hold() {
    Held held{std::unique_lock(lock), nullptr};
    const size_t most = bytesOfAll > mostBytesOfAll ? littleBytes : mostCachedBytes;
    // The old letters are replaced, not cleared, because drawings may still hold them. This
    // happens only here, so a letter can't vanish while the lock is held.
    if (letters->bytes > most) letters = std::make_shared<Letters>();
    held.letters = letters;
    return held;
}

SizedFont::Letter& SizedFont::findLetter(uint32_t character) {
    auto [entry, isNew] = letters->all.try_emplace(character);
    Letter& letter = entry->second;
    if (isNew) {
        letter.face = matched.face;
        letter.blank = !letter.face || isInvisible(character);
        if (!letter.blank) {
            letter.glyph = letter.face->glyphOf(character);
            // Glyph 0 means that the face lacks the character. If no other face has it either,
            // glyph 0 of the own face is kept.
            if (letter.glyph == 0)
                if (FontFace* other = faceWithCharacter(character, *matched.face)) {
                    letter.face = other;
                    letter.glyph = other->glyphOf(character);
                }
            // Uses the units of the letter's own face, since another face may have a different
            // number per em.
            letter.advance =
                letter.face->advanceOf(letter.glyph) * emSize / letter.face->metrics().unitsPerEm * stretch;
            if (wholeAdvances) letter.advance = std::floor(letter.advance + 0.5);
        }
    }
    // The pointer stays valid when the map grows, because an unordered_map never moves its
    // elements.
    if (character < letters->quick.size()) letters->quick[character] = &letter;
    return letter;
}

SizedFont::Letter& SizedFont::glyph(FontFace& face, uint32_t glyph) {
    // The advance isn't set here and stays 0, so callers must place these glyphs themselves.
    Letter& letter = letters->glyphs[{&face, glyph}];
    letter.face = &face;
    letter.glyph = glyph;
    return letter;
}

GlyphShape SizedFont::outline(const Letter& letter) const {
    if (letter.blank) return {};
    GlyphShape shape = letter.face->shapeOf(letter.glyph);
    const double scale = emSize / letter.face->metrics().unitsPerEm * 64;
    const double lean = matched.slant ? 0.2 : 0;
    for (FT_Vector& point : shape.points) {
        // The slant moves a point right by a fifth of its height: 500 units up gives 100 to the
        // right. It comes before stretching and turning, so it leans along the line of text.
        const double x = (double(point.x) + lean * double(point.y)) * scale * stretch, y = double(point.y) * scale;
        point.x = std::lround(std::clamp(x * cos - y * sin, -1e9, 1e9));
        point.y = std::lround(std::clamp(x * sin + y * cos, -1e9, 1e9));
    }
    if (matched.embolden && !shape.points.empty()) {
        FT_Outline view = shape.view();
        // The strength is in 1/64 pixel: an em of 16 pixels gives 32, half a pixel.
        FT_Outline_Embolden(&view, FT_Pos(emSize * 64 / 32));
    }
    return shape;
}

// Renders the pixels of the outline within the box. The device counts rows downwards, the outline upwards.
static GlyphBitmap coverageOf(GlyphShape& shape, const RECT* visible) {
    FT_Outline outline = shape.view();
    FT_BBox bounds;
    FT_Outline_Get_CBox(&outline, &bounds);
    const auto pixel = [](long fixed) { return int(std::clamp<long>(fixed >> 6, -farthestPixel, farthestPixel)); };
    // Left and bottom are rounded outwards by the shift, right and top by adding 63 first. A yMax
    // of 130 gives top -3, and a yMin of -20 gives bottom 1.
    RECT box{pixel(bounds.xMin), -pixel(bounds.yMax + 63), pixel(bounds.xMax + 63), -pixel(bounds.yMin)};
    if (visible) box = intersection(box, *visible);
    if (box.empty() || size_t(box.width()) * size_t(box.height()) > mostBitmapBytes) return {};
    GlyphBitmap bitmap{box.left, box.top, box.width(), box.height(),
                       std::vector<uint8_t>(size_t(box.width()) * size_t(box.height()))};
    // Moves the lower left corner of the box to 0, 0, where the bitmap begins for FreeType. This
    // changes the points of the shape itself.
    FT_Outline_Translate(&outline, -box.left * 64L, box.bottom * 64L);
    FT_Bitmap target{};
    target.rows = unsigned(bitmap.height);
    target.width = unsigned(bitmap.width);
    target.pitch = bitmap.width;
    target.buffer = bitmap.coverage.data();
    target.num_grays = 256;
    target.pixel_mode = FT_PIXEL_MODE_GRAY;
    std::lock_guard guard(freeTypeLock());
    FT_Outline_Get_Bitmap(freeTypeLibrary(), &outline, &target);
    return bitmap;
}

const GlyphBitmap& SizedFont::makeBitmap(Letter& letter, int phaseX, int phaseY) {
    auto& made = letter.bitmaps[size_t(phaseY * phases + phaseX)];
    // Stored before anything is rendered, so a letter without an outline is remembered as empty
    // and not tried again.
    made = std::make_unique<GlyphBitmap>();
    GlyphShape shape = outline(letter);
    if (shape.points.empty()) return *made;
    FT_Outline moved = shape.view();
    // Phase 3 of 4 moves by 48/64 pixel; y is negated as the outline counts upwards. The view
    // points to the shape's own points, so coverageOf() sees the move.
    FT_Outline_Translate(&moved, phaseX * 64 / phases, -(phaseY * 64 / phases));
    *made = coverageOf(shape, nullptr);
    letters->bytes += made->coverage.size();
    bytesOfAll += made->coverage.size();
    return *made;
}

GlyphBitmap SizedFont::partOf(const Letter& letter, double x, double y, const RECT& visible) const {
    GlyphShape shape = outline(letter);
    if (shape.points.empty()) return {};
    FT_Outline moved = shape.view();
    FT_Outline_Translate(&moved, std::lround(x * 64), -std::lround(y * 64));
    return coverageOf(shape, &visible);
}
