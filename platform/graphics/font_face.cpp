/*
 * Wraps FreeType faces: opens each file and index once, reads the metrics at that time, and
 * answers questions about glyphs and tables later. Loading a glyph overwrites the face's single
 * glyph slot, so each use of the face takes the global lock and copies its results before
 * releasing it. Glyphs are loaded without scaling, which keeps all measures in design units.
 */
#include "platform/graphics/font_face.h"

#include <algorithm>
#include <map>
#include <memory>

#include FT_OUTLINE_H
#include FT_TRUETYPE_TABLES_H

std::mutex& freeTypeLock() {
    static auto* lock = new std::mutex;
    return *lock;
}

FT_Library freeTypeLibrary() {
    static const FT_Library library = [] {
        FT_Library made = nullptr;
        return FT_Init_FreeType(&made) == 0 ? made : nullptr;
    }();
    return library;
}

// The entry is made before the file is tried, so a failure stays in the map as null and isn't
// tried again. Faces are never removed, which keeps the returned pointers valid.
FontFace* FontFace::open(const std::string& path, int index) {
    static auto* faces = new std::map<std::pair<std::string, int>, std::unique_ptr<FontFace>>;
    std::lock_guard guard(freeTypeLock());
    auto [entry, isNew] = faces->try_emplace({path, index});
    FT_Face face = nullptr;
    if (isNew && freeTypeLibrary() && FT_New_Face(freeTypeLibrary(), path.c_str(), index, &face) == 0) {
        if (FT_IS_SCALABLE(face))
            entry->second.reset(new FontFace(face, path, index));
        else
            FT_Done_Face(face);
    }
    return entry->second.get();
}

FontFace::FontFace(FT_Face opened, const std::string& path, int index)
    : face(opened)
    , filePath(path)
    , fileIndex(index) {
    // Runs under the lock that open() holds. The mutex isn't recursive, so nothing called from
    // here may lock it again.
    readMetrics();
}

// Derives the family bits of TEXTMETRIC from the font's PANOSE classification of serifs and strokes.
static uint8_t familyBits(const FT_Byte* panose, bool fixedPitch) {
    enum : uint8_t { Roman = 0x10, Swiss = 0x20, Modern = 0x30, Script = 0x40, Decorative = 0x50 };
    // Fixed pitch outranks the classification. Otherwise a text face (2) counts as Roman with
    // serif styles 2 to 10: {2, 4} gives Roman, {2, 11} gives Swiss.
    if (fixedPitch) return Modern;
    if (panose[0] == 3) return Script;
    if (panose[0] == 4) return Decorative;
    if (panose[0] == 2 && panose[1] >= 2 && panose[1] <= 10) return Roman;
    return Swiss;
}

// The average width in running text. Newer fonts store the mean of all their glyphs instead, which says little about
// the length of a line.
static double averageWidthOfText(FT_Face face) {
    // Frequencies of a to z; they add up to 834 and the space has 166, so the sum is divided by
    // 1000.
    static constexpr int perThousand[] = {64, 14, 27, 35, 100, 20, 14, 42, 63, 3,  6, 35, 20,
                                          56, 56, 17, 4,  49,  56, 71, 31, 10, 18, 3, 18, 2};
    const auto advance = [face](FT_ULong character) {
        const FT_UInt glyph = FT_Get_Char_Index(face, character);
        if (glyph == 0 || FT_Load_Glyph(face, glyph, FT_LOAD_NO_SCALE | FT_LOAD_NO_BITMAP) != 0) return 0.0;
        return double(face->glyph->metrics.horiAdvance);
    };
    double sum = 166 * advance(' ');
    for (FT_ULong letter = 'a'; letter <= 'z'; ++letter) {
        const double width = advance(letter);
        // Without a full alphabet the mean would be too small; 0 tells the caller to keep its
        // other value.
        if (width == 0) return 0;
        sum += perThousand[letter - 'a'] * width;
    }
    return sum / 1000;
}

// Starts with values that FreeType offers for any scalable face, then lets the OS/2 table replace
// those for which it has usable numbers.
void FontFace::readMetrics() {
    FaceMetrics& m = measures;
    // At least 1, so that dividing by it is possible.
    m.unitsPerEm = std::max<double>(face->units_per_EM, 1);
    m.ascent = face->ascender;
    // FreeType's descender is negative below the baseline; the metrics count it as positive.
    m.descent = -face->descender;
    m.widestAdvance = face->max_advance_width;
    m.averageWidth = m.widestAdvance / 2;
    m.fixedPitch = FT_IS_FIXED_WIDTH(face);
    m.italic = (face->style_flags & FT_STYLE_FLAG_ITALIC) != 0;
    m.weight = (face->style_flags & FT_STYLE_FLAG_BOLD) ? 700 : 400;
    m.underlineSize = face->underline_thickness > 0 ? face->underline_thickness : m.unitsPerEm / 20;
    // FreeType gives the middle of the line with y upwards. Position -100 and thickness 50 put the
    // top edge 75 units below the baseline.
    m.underlineTop = -face->underline_position - m.underlineSize / 2;
    m.strikeOutSize = m.underlineSize;
    m.strikeOutTop = m.unitsPerEm * 0.28;
    m.family = familyBits(reinterpret_cast<const FT_Byte*>("\0\0\0"), m.fixedPitch);
    const double lineHeight = face->height;

    auto* os2 = static_cast<TT_OS2*>(FT_Get_Sfnt_Table(face, FT_SFNT_OS2));
    // FreeType marks a missing table with version 0xFFFF.
    if (os2 && os2->version != 0xFFFF) {
        if (os2->usWinAscent + os2->usWinDescent > 0) {
            m.ascent = os2->usWinAscent;
            m.descent = os2->usWinDescent;
        }
        if (os2->xAvgCharWidth > 0) m.averageWidth = os2->xAvgCharWidth;
        if (os2->usWeightClass >= 100) m.weight = os2->usWeightClass;
        if (os2->yStrikeoutSize > 0) {
            m.strikeOutSize = os2->yStrikeoutSize;
            m.strikeOutTop = os2->yStrikeoutPosition;
        }
        m.family = familyBits(os2->panose, m.fixedPitch);
    }
    if (const double ofText = averageWidthOfText(face); ofText > 0) m.averageWidth = ofText;
    // Has to follow the choice of ascent and descent. A line height of 1200 with 900 and 250
    // leaves 50; a cell taller than the line leaves 0.
    m.externalLeading = std::max(0.0, lineHeight - (m.ascent + m.descent));
    m.symbol = face->charmap && face->charmap->encoding == FT_ENCODING_MS_SYMBOL;
    FT_UInt glyph = 0;
    m.firstCharacter = os2 ? os2->usFirstCharIndex : uint32_t(FT_Get_First_Char(face, &glyph));
    m.lastCharacter = os2 ? os2->usLastCharIndex : 0xFFFF;
}

uint32_t FontFace::glyphOf(uint32_t character) const {
    std::lock_guard guard(freeTypeLock());
    uint32_t glyph = FT_Get_Char_Index(face, character);
    // Symbol fonts have their symbols in the private area from U+F000 on; texts use their single-byte codes.
    if (glyph == 0 && measures.symbol && character < 0x100) glyph = FT_Get_Char_Index(face, 0xF000 + character);
    return glyph;
}

GlyphShape FontFace::shapeOf(uint32_t glyph) const {
    std::lock_guard guard(freeTypeLock());
    GlyphShape shape;
    // A glyph that can't be loaded gives an empty shape with advance 0. One without an outline,
    // checked below, still keeps its advance.
    if (FT_Load_Glyph(face, glyph, FT_LOAD_NO_SCALE | FT_LOAD_NO_BITMAP) != 0) return shape;
    shape.advance = double(face->glyph->metrics.horiAdvance);
    if (face->glyph->format != FT_GLYPH_FORMAT_OUTLINE) return shape;
    const FT_Outline& outline = face->glyph->outline;
    shape.points.assign(outline.points, outline.points + outline.n_points);
    shape.tags.assign(outline.tags, outline.tags + outline.n_points);
    shape.contourEnds.assign(outline.contours, outline.contours + outline.n_contours);
    return shape;
}

double FontFace::advanceOf(uint32_t glyph) const {
    std::lock_guard guard(freeTypeLock());
    if (FT_Load_Glyph(face, glyph, FT_LOAD_NO_SCALE | FT_LOAD_NO_BITMAP) != 0) return 0;
    return double(face->glyph->metrics.horiAdvance);
}

// The tag needs at least four characters. The first call has no buffer and only asks for the
// length, the second fetches the bytes.
std::vector<uint8_t> FontFace::table(const char* tag) const {
    std::lock_guard guard(freeTypeLock());
    const FT_ULong name = FT_MAKE_TAG(tag[0], tag[1], tag[2], tag[3]);
    FT_ULong size = 0;
    if (FT_Load_Sfnt_Table(face, name, 0, nullptr, &size) != 0) return {};
    std::vector<uint8_t> bytes(size);
    if (FT_Load_Sfnt_Table(face, name, 0, bytes.data(), &size) != 0) return {};
    return bytes;
}

std::string FontFace::family() const {
    const std::lock_guard guard(freeTypeLock());
    return face->family_name ? face->family_name : "";
}

std::string FontFace::postScriptName() const {
    const std::lock_guard guard(freeTypeLock());
    const char* const name = FT_Get_Postscript_Name(face);
    return name ? name : "";
}

FontEmbedding FontFace::embedding() const {
    const std::lock_guard guard(freeTypeLock());
    const auto rights = FT_Get_FSType_Flags(face);
    // The strictest right is tested first and wins if several bits are set. Other restrictions,
    // such as editable embedding, count as allowed.
    return rights & FT_FSTYPE_RESTRICTED_LICENSE_EMBEDDING  ? FontEmbedding::Forbidden
           : rights & FT_FSTYPE_PREVIEW_AND_PRINT_EMBEDDING ? FontEmbedding::PreviewAndPrint
                                                            : FontEmbedding::Allowed;
}
