/*
 * Sets a text that needs shaping as one line. The text is decoded to characters, which are divided
 * into runs of the same direction, script and face; the runs are put in their order on the line
 * and then either shaped by HarfBuzz or set letter by letter. Both ways append places and advance
 * the width of the same line, so runs must be handled from left to right. The characters and the
 * line's `shaped` entries share their indices, which lead back to byte positions in the text. The
 * reach of each character is summed up at the end, in the order of the text.
 */
#include "platform/graphics/text_shaping.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <memory>
#include <numeric>

#include <fribidi/fribidi.h>
#include <harfbuzz/hb.h>

#include "platform/base/text.h"
#include "platform/graphics/text_clusters.h"

bool isComplex(char32_t character) {
    struct Range {
        char32_t first, last;
    };
    // Must stay in ascending order without overlaps for the binary search, which finds the first
    // range that doesn't end before the character. For 0x301 that is the first one, which contains
    // it; for 0x370 it is the one from 0x483, which begins too late.
    static constexpr Range ranges[] = {
        {0x300, 0x36F},     {0x483, 0x489},     {0x590, 0x109F},    {0x1100, 0x11FF},   {0x135D, 0x135F},
        {0x1700, 0x18AF},   {0x1900, 0x1CFF},   {0x1DC0, 0x1DFF},   {0x200D, 0x200D},   {0x202B, 0x202B},
        {0x20D0, 0x20FF},   {0x2DE0, 0x2DFF},   {0x302A, 0x302F},   {0x3099, 0x309A},   {0xA66F, 0xA67D},
        {0xA69E, 0xA69F},   {0xA6F0, 0xA6F1},   {0xA800, 0xAAFF},   {0xABC0, 0xABFF},   {0xD7B0, 0xD7FF},
        {0xFB1D, 0xFDFF},   {0xFE00, 0xFE0F},   {0xFE20, 0xFE2F},   {0xFE70, 0xFEFC},   {0x10800, 0x11FFF},
        {0x16B00, 0x16B8F}, {0x1E000, 0x1E02F}, {0x1E800, 0x1EFFF}, {0x1F1E6, 0x1F1FF}, {0x1F3FB, 0x1F3FF},
        {0xE0020, 0xE007F},
    };
    const Range* found = std::ranges::lower_bound(ranges, character, {}, &Range::last);
    return found != std::end(ranges) && character >= found->first;
}

namespace {
// The face as a HarfBuzz font in design units. Null if HarfBuzz can't read it.
hb_font_t* shaperOf(const FontFace& face) {
    // The fonts are kept for the rest of the program, with the address of the face as key.
    // Failures are stored as null, so that an unreadable file isn't opened again for each text.
    static std::mutex lock;
    static auto* known = new std::map<const FontFace*, hb_font_t*>;
    std::lock_guard guard(lock);
    auto [entry, isNew] = known->try_emplace(&face, nullptr);
    if (!isNew) return entry->second;
    hb_blob_t* file = hb_blob_create_from_file(face.path().c_str());
    hb_face_t* opened = hb_face_create(file, unsigned(face.index()));
    // HarfBuzz reports a file that it can't read as a face without glyphs, not as an error.
    if (hb_face_get_glyph_count(opened) > 0) {
        entry->second = hb_font_create(opened);
        // The font is shared by all callers, also on other threads, after the lock is released, so
        // it must not change any more.
        hb_font_make_immutable(entry->second);
    }
    // The font holds its own reference to the face, and the face to the file, so ours can go.
    hb_face_destroy(opened);
    hb_blob_destroy(file);
    return entry->second;
}

// Scripts whose letters are placed independently of each other, as in lines without shaping: without kerning or
// ligatures, on whole pixels.
bool standsAlone(hb_script_t script) {
    static constexpr hb_script_t scripts[] = {HB_SCRIPT_COMMON, HB_SCRIPT_LATIN, HB_SCRIPT_GREEK, HB_SCRIPT_CYRILLIC,
                                              HB_SCRIPT_HEBREW};
    return std::ranges::find(scripts, script) != std::end(scripts);
}

constexpr uint32_t invisibleBlank = 0x200B;
constexpr uint32_t readingMark = 0x202B;

// In these scripts, the sign for a missing vowel joins a letter to the next one, and both change their forms.
bool tiesToNext(uint32_t character, uint32_t next) {
    // shape() uses this to merge what HarfBuzz reports as separate clusters. A sign at the end of
    // a word ties nothing, since the next character must need shaping as well.
    static constexpr uint32_t signs[] = {0x94D, 0x9CD, 0xACD, 0xB4D, 0xC4D, 0xD4D};
    return std::ranges::find(signs, character) != std::end(signs) && needsShaping(next);
}

// Emoji that combine with the characters before them: families, skin tones, flags.
bool joinsPicture(uint32_t before, uint32_t character) {
    constexpr uint32_t joiner = 0x200D;
    const auto isFlagLetter = [](uint32_t c) { return c >= 0x1F1E6 && c <= 0x1F1FF; };
    return before == joiner || (character >= 0x1F3FB && character <= 0x1F3FF) ||
           (isFlagLetter(before) && isFlagLetter(character));
}

// For a single use: the constructor decodes the text, then set() is called once. It refers to the
// line and the spacing, which must outlive it.
class LineShaper {
public:
    LineShaper(TextLine& line, std::string_view text, const TextSpacing& spacing);
    void set();

private:
    // Consecutive characters with the same direction, script and face.
    struct Run {
        // Indices of characters, not bytes; `end` is behind the last one.
        size_t start, end;
        FriBidiLevel level;
        hb_script_t script;
        FontFace* face;
        bool complex;
        // Odd levels run from right to left, even ones from left to right.
        bool rightToLeft() const { return level & 1; }
    };

    std::vector<FriBidiLevel> levels() const;
    FontFace* faceFor(uint32_t character, FontFace* before) const;
    std::vector<Run> runs() const;
    void setLetters(const Run& run);
    void shape(const Run& run, hb_font_t* shaper);
    void addCluster(const Run& run, size_t start, size_t end, double width);
    TextLine::Place place(SizedFont::Letter& letter, size_t start, size_t end) const;
    // The entry before a character ends where it begins. For characters of 1 and 2 bytes, the ends
    // are 1 and 3, so byteOf(1) is 1 and byteOf(2) is 3.
    size_t byteOf(size_t character) const { return character == 0 ? 0 : line.shaped[character - 1].end; }

    TextLine& line;
    const TextSpacing& spacing;
    std::vector<uint32_t> characters;
};

LineShaper::LineShaper(TextLine& line, std::string_view text, const TextSpacing& spacing)
    : line(line)
    , spacing(spacing) {
    for (size_t at = 0; at < text.size();) {
        const char32_t character = nextCodePoint(text, at);
        const bool control = character < 0x20 || (character >= 0x7F && character < 0xA0);
        // The replacement is one for one, so the indices still match `shaped`, whose byte
        // positions come from the original text.
        characters.push_back(control ? invisibleBlank : character); // fonts show control characters as boxes
        line.shaped.push_back({at});
    }
}

// Without a reading mark, the line as a whole runs from left to right, like the windows, so that the extension of a
// file name stays at its right end.
std::vector<FriBidiLevel> LineShaper::levels() const {
    const auto count = FriBidiStrIndex(characters.size());
    std::vector<FriBidiCharType> types(characters.size());
    std::vector<FriBidiBracketType> brackets(characters.size());
    std::vector<FriBidiLevel> found(characters.size());
    fribidi_get_bidi_types(characters.data(), count, types.data());
    fribidi_get_bracket_types(characters.data(), count, types.data(), brackets.data());
    // Reads the first character, so the text must not be empty.
    FriBidiParType direction = characters.front() == readingMark ? FRIBIDI_PAR_RTL : FRIBIDI_PAR_LTR;
    // A result of 0 means failure; the line then runs from left to right throughout.
    if (fribidi_get_par_embedding_levels_ex(types.data(), brackets.data(), count, &direction, found.data()) == 0)
        std::ranges::fill(found, FriBidiLevel(0));
    return found;
}

// A face that replaces the font's own is kept for as long as it has the characters, so that words aren't mixed from
// several fonts.
FontFace* LineShaper::faceFor(uint32_t character, FontFace* before) const {
    FontFace* own = line.font->letter(character).face;
    return before && own != line.font->match().face && before->glyphOf(character) != 0 ? before : own;
}

// In the order on the line.
std::vector<LineShaper::Run> LineShaper::runs() const {
    std::vector<Run> found;
    const std::vector<FriBidiLevel> level = levels();
    for (size_t i = 0; i < characters.size(); ++i) {
        const uint32_t character = characters[i];
        hb_script_t script = hb_unicode_script(hb_unicode_funcs_get_default(), character);
        Run* before = found.empty() ? nullptr : &found.back();
        const bool joins = script == HB_SCRIPT_COMMON && i > 0 && joinsPicture(characters[i - 1], character);
        // Marks and joined pictures take the face of the run before them, because a mark from
        // another face couldn't be combined with its letter.
        const bool mark = before && (script == HB_SCRIPT_INHERITED || joins);
        FontFace* face = mark ? before->face : faceFor(character, before ? before->face : nullptr);
        if (script == HB_SCRIPT_INHERITED) script = HB_SCRIPT_COMMON;
        // Spaces, digits and punctuation continue the script before them. At the beginning, a run
        // without a script takes that of the first letter instead: in "(a", the bracket opens a
        // common run, which turns Latin with the "a".
        if (before && script == HB_SCRIPT_COMMON) script = before->script;
        const bool sameScript = before && (before->script == script || before->script == HB_SCRIPT_COMMON);
        if (!sameScript || before->level != level[i] || before->face != face) {
            // Runs from right to left count as complex even without special letters, because
            // HarfBuzz also mirrors their brackets, which setLetters doesn't.
            found.push_back({i, i, level[i], script, face, (level[i] & 1) != 0});
            before = &found.back();
        }
        before->script = script;
        before->end = i + 1;
        before->complex |= needsShaping(character);
    }
    const int deepest = found.empty() ? 0 : std::ranges::max(found, {}, &Run::level).level;
    // From the deepest level down to 1, reverses each stretch of runs that are at least that deep.
    // Runs A to E with the levels 0, 1, 2, 1, 0 become A D C B E: level 2 reverses C alone, level
    // 1 then B to D. Inside the runs, characters keep the order of the text; setLetters and
    // HarfBuzz turn them around.
    for (int depth = deepest; depth > 0; --depth)
        for (auto from = found.begin(); from != found.end();) {
            const auto isOutside = [depth](const Run& run) { return run.level < depth; };
            from = std::find_if_not(from, found.end(), isOutside);
            const auto to = std::find_if(from, found.end(), isOutside);
            std::reverse(from, to);
            from = to;
        }
    return found;
}

TextLine::Place LineShaper::place(SizedFont::Letter& letter, size_t start, size_t end) const {
    return {&letter, byteOf(end), line.width, 0, uint32_t(byteOf(end) - byteOf(start))};
}

// Gives all characters of a cluster the same edges and moves the end of the line. Places of the
// cluster must be made before, since place() starts at the current width. Given advances replace
// both width and extra: 5 and 0 at scale 1.5 make a cluster of 7.5 pixels.
void LineShaper::addCluster(const Run& run, size_t start, size_t end, double width) {
    width = std::max(width, 0.0) + spacing.extra; // a lone mark may have a negative width
    if (spacing.advances)
        width = std::accumulate(spacing.advances + start, spacing.advances + end, 0.0) * spacing.scale;
    for (size_t i = start; i < end; ++i) {
        TextLine::Character& character = line.shaped[i];
        character.left = line.width;
        character.right = line.width + width;
        character.rightToLeft = run.rightToLeft();
        character.continues = i > start;
    }
    line.width += width;
}

// Makes each character a cluster of its own, without joining anything. A run from right to left is
// walked from its end, since the line grows to the right.
void LineShaper::setLetters(const Run& run) {
    for (size_t done = 0; done < run.end - run.start; ++done) {
        const size_t i = run.rightToLeft() ? run.end - 1 - done : run.start + done;
        SizedFont::Letter& letter = line.font->letter(characters[i]);
        line.places.push_back(place(letter, i, i + 1));
        addCluster(run, i, i + 1, letter.advance);
    }
}

void LineShaper::shape(const Run& run, hb_font_t* shaper) {
    const std::unique_ptr<hb_buffer_t, void (*)(hb_buffer_t*)> buffer(hb_buffer_create(), hb_buffer_destroy);
    // Passes the whole text with the run as a section of it, so that letters at the edges of a run
    // can take their form from their neighbours. The clusters are then indices into `characters`,
    // not into the run.
    hb_buffer_add_utf32(buffer.get(), characters.data(), int(characters.size()), unsigned(run.start),
                        int(run.end - run.start));
    hb_buffer_set_direction(buffer.get(), run.rightToLeft() ? HB_DIRECTION_RTL : HB_DIRECTION_LTR);
    hb_buffer_set_script(buffer.get(), run.script);
    // Direction and script are already set, so this only fills in the language.
    hb_buffer_guess_segment_properties(buffer.get());
    const auto off = [](const char(&tag)[5]) {
        return hb_feature_t{HB_TAG(tag[0], tag[1], tag[2], tag[3]), 0, HB_FEATURE_GLOBAL_START, HB_FEATURE_GLOBAL_END};
    };
    const hb_feature_t plain[] = {off("kern"), off("liga"), off("clig"), off("calt")};
    const bool alone = standsAlone(run.script);
    // Passing no features leaves HarfBuzz's defaults switched on, which other scripts need for
    // their ligatures and forms.
    hb_shape(shaper, buffer.get(), plain, alone ? unsigned(std::size(plain)) : 0);

    unsigned count = 0;
    const hb_glyph_info_t* glyphs = hb_buffer_get_glyph_infos(buffer.get(), &count);
    const hb_glyph_position_t* positions = hb_buffer_get_glyph_positions(buffer.get(), &count);
    const SizedFont& font = *line.font;
    // The shaper works in design units of the run's face, which may differ from the font's own: at
    // 12 pixels per em and 2048 units, an advance of 1024 is 6 pixels.
    const double unit = font.em() / run.face->metrics().unitsPerEm, unitX = unit * font.unitX() / font.unit();
    for (unsigned from = 0, to = 0; from < count; from = to) {
        const size_t start = glyphs[from].cluster;
        const auto belongs = [&](size_t cluster) {
            // Merges over a vowel sign: if glyphs report clusters 0 and 2 and character 1 is such
            // a sign, they form one group. From right to left the cluster numbers fall, so only
            // equal ones are grouped.
            return cluster == start || (cluster > start && tiesToNext(characters[cluster - 1], characters[cluster]));
        };
        while (to < count && belongs(glyphs[to].cluster))
            ++to;
        const bool lastInText = run.rightToLeft() ? from == 0 : to == count;
        // Glyphs come in the order on the line, so from right to left the following text belongs
        // to the group before. With clusters 3, 2, 0 in a run of four, the last group covers the
        // characters 0 and 1, because its neighbour starts at 2.
        const size_t end = lastInText ? run.end : glyphs[run.rightToLeft() ? from - 1 : to].cluster;
        double width = 0;
        for (unsigned i = from; i < to; ++i) {
            TextLine::Place one = place(line.font->glyph(*run.face, glyphs[i].codepoint), start, end);
            one.left += width + positions[i].x_offset * unitX;
            // HarfBuzz measures offsets upwards, places downwards.
            one.down = float(-positions[i].y_offset * unit);
            if (i > from) one.bytes = 0;
            line.places.push_back(one);
            width += positions[i].x_advance * unitX;
        }
        // Joined letters must touch, so only the letter behind them is placed on a whole pixel again.
        if (font.onWholePixels() && alone)
            width = std::round(width);
        else if (font.onWholePixels() && to == count)
            width = std::ceil(line.width + width) - line.width;
        addCluster(run, start, end, width);
    }
}

void LineShaper::set() {
    for (const Run& run : runs()) {
        // The mark stays apart from a joiner behind it, and gets no glyph, which would divide texts in PDF files.
        const bool isMark = characters[run.start] == readingMark;
        // Without a shaper, for simple runs, unreadable files or the mark, the letters are set one
        // by one.
        hb_font_t* shaper = run.complex && run.face && !isMark ? shaperOf(*run.face) : nullptr;
        if (shaper)
            shape(run, shaper);
        else
            setLetters(run);
    }
    // Edges follow the line, but the reach follows the text. Three letters from right to left with
    // the widths 5, 6 and 7 have their left edges at 13, 7 and 0 and reach 5, 11 and 18. A cluster
    // is counted once, at its first character.
    double reach = 0;
    for (TextLine::Character& character : line.shaped) {
        if (!character.continues) reach += character.right - character.left;
        character.reach = reach;
    }
}
} // namespace

std::string_view GetReadingMark(std::string_view text) {
    // The first letter decides; digits, spaces and punctuation before it are skipped.
    for (size_t at = 0; at < text.size();) {
        const FriBidiCharType type = fribidi_get_bidi_type(nextCodePoint(text, at));
        if (FRIBIDI_IS_LETTER(type)) return FRIBIDI_IS_RTL(type) ? "\u202B" : "";
    }
    return {};
}

void shapeLine(TextLine& line, std::string_view text, const TextSpacing& spacing) {
    // setLine may already have placed simple letters, and shapeUpTo may call this twice, so the
    // layout starts from nothing. The font and the owner of the letters stay.
    line.places.clear();
    line.shaped.clear();
    line.width = 0;
    LineShaper(line, text, spacing).set();
}
