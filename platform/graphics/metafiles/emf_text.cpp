// Fonts and texts of enhanced metafiles.
#include <algorithm>
#include <cmath>

#include "platform/base/bytes.h"
#include "platform/base/numbers.h"
#include "platform/base/text.h"
#include "platform/graphics/metafiles/emf_play.h"
#include "platform/graphics/metafiles/symbol_text.h"

namespace {
// Option bits of the text records. They control how a record is read and aren't passed on:
// drawText() lets only ETO_OPAQUE and ETO_CLIPPED through.
constexpr uint32_t glyphNumbers = 0x10, noRectangle = 0x100, smallCharacters = 0x200, bothDirections = 0x2000;

std::u16string fromBytes(std::span<const uint8_t> bytes) {
    // A single byte left at the end is dropped. The bytes are copied because they needn't be
    // aligned for 16-bit access.
    std::u16string text(bytes.size() / 2, 0);
    if (!text.empty()) std::memcpy(text.data(), bytes.data(), text.size() * 2);
    return text;
}

// With code page 0, the text has 16-bit characters.
std::string lettersOf(EmfPlay& p, std::span<const uint8_t> bytes, UINT codePage) {
    const std::string_view text = asText(bytes);
    if (hasSigns(p.state.now.font)) {
        p.state.useFont(); // symbolText() checks which characters the selected font has
        return codePage ? symbolText(p.dc, p.state.now.font, text)
                        : symbolText(p.dc, p.state.now.font, fromBytes(bytes));
    }
    return codePage ? toUtf8(text, codePage) : fromUtf16(fromBytes(bytes));
}

bool createFont(EmfPlay& p) {
    const size_t index = p.in.u32();
    LOGFONT font;
    font.lfHeight = p.in.i32();
    font.lfWidth = p.in.i32();
    // A full turn is 3600 tenths of a degree. The remainder keeps its sign, so -4500 becomes -900,
    // the same direction.
    font.lfEscapement = p.in.i32() % 3600;
    font.lfOrientation = p.in.i32() % 3600;
    font.lfWeight = p.in.i32();
    readFontKind(p.in, font);
    const std::string face = fromUtf16(fromBytes(p.in.bytes(64)));
    if (p.in.failed()) return false;
    // The field has a fixed length of 32 characters, and the name ends at the first zero. Without
    // a zero, the whole field is the name.
    font.lfFaceName = face.substr(0, face.find('\0'));
    return p.put(index, font);
}

// Reads the widths in logical units, one for each 16-bit character or each byte.
std::vector<int> readAdvances(EmfPlay& p, std::string_view text, std::span<const uint8_t> stored, bool pairs,
                              UINT codePage) {
    ByteReader in(stored);
    const double scale = p.state.matrix().scaleX();
    const auto next = [&] {
        const double width = in.i32();
        // Each character then has a second, vertical distance, which is skipped.
        if (pairs) in.skip(4);
        return width;
    };
    std::vector<double> widths;
    if (codePage != 0)
        widths = joinedAdvances(text, codePage, next);
    else
        for (size_t at = 0; at < text.size() && !in.failed();) {
            widths.push_back(next());
            // A character above 0xFFFF takes two 16-bit units in the file, each with its own
            // width, but is one character in the text. Widths of 12 and 0 become a single 12.
            if (nextCodePoint(text, at) > 0xFFFF) widths.back() += next();
        }
    std::vector<int> advances;
    double left = 0; // the error of rounding is carried over, so that long lines keep their length
    for (const double width : widths) {
        left += width * scale;
        // Widths of 10 at a scale of 0.25 are 2.5 each and become 3, 2, 3, 2: after the first,
        // -0.5 is carried over and the next is exactly 2.
        const int advance = cut(std::floor(std::clamp(left, -1e7, 1e7) + 0.5));
        left -= advance;
        advances.push_back(advance);
    }
    // If the list is too short, no widths are used at all, and drawText() leaves the spacing to
    // the font.
    return in.failed() ? std::vector<int>() : advances;
}

// One text to be drawn. Position and rectangle are still in logical units, but the advances are
// already in those of the target.
struct TextRecord {
    RealPoint at;
    std::string text;
    uint32_t options = 0;
    RECT rect;
    std::vector<int> advances;
};

bool drawText(EmfPlay& p, TextRecord& record) {
    p.state.useFont();
    shareWidths(p.dc, record.text, record.advances);
    const POINT at = p.state.point(record.at);
    // The rectangle counts only if it is to be filled or to clip the text. Otherwise the options
    // are 0 and no rectangle is passed below.
    const UINT options = record.options & noRectangle ? 0 : record.options & (ETO_OPAQUE | ETO_CLIPPED);
    const RECT rect = p.state.box(record.rect);
    return ExtTextOut(p.dc, at.x, at.y, options, options ? &rect : nullptr, record.text,
                      record.advances.empty() ? nullptr : record.advances.data());
}

bool readText(EmfPlay& p, TextRecord& record, bool wide) {
    record.at = p.finePoint();
    const uint32_t length = p.in.u32(), textAt = p.in.u32();
    record.options = p.in.u32();
    record.rect = p.rect();
    const uint32_t advancesAt = p.in.u32();
    // The length is tested before it is multiplied by the size of a character or of its widths, up
    // to 8 bytes.
    if (p.in.failed() || length > p.in.size()) return false;
    const auto bytes = p.part(textAt, length * (wide ? 2 : 1));
    if (bytes.empty() && length > 0) return false;
    const UINT own = codePageOfCharset(p.state.now.font.lfCharSet); // checked, since CP_ACP is 0, too
    const UINT codePage = wide ? 0 : own ? own : oldTextCodePage();
    record.text = lettersOf(p, bytes, codePage);
    const bool pairs = (record.options & bothDirections) != 0;
    // The widths are counted by the stored characters, not by the converted text, so the code page
    // is needed to match them.
    record.advances = readAdvances(p, record.text, p.part(advancesAt, length * (pairs ? 8 : 4)), pairs, codePage);
    // Glyph numbers are valid only for the font file that they were written with.
    return !(record.options & glyphNumbers);
}

template <bool wide>
bool textOut(EmfPlay& p) {
    p.in.skip(28); // skips the bounds, the graphics mode and two scales
    TextRecord record;
    return readText(p, record, wide) && drawText(p, record);
}

template <bool wide>
bool polyTextOut(EmfPlay& p) {
    p.in.skip(28);
    bool done = true;
    for (uint32_t count = p.in.u32(); count > 0 && !p.in.failed(); --count) {
        TextRecord record;
        // The result so far comes last in the condition, so that the remaining texts are still
        // read and drawn after one has failed.
        done = readText(p, record, wide) && drawText(p, record) && done;
    }
    return done;
}

bool smallTextOut(EmfPlay& p) {
    TextRecord record;
    record.at = p.finePoint();
    const uint32_t length = p.in.u32();
    record.options = p.in.u32();
    // This record has no bounds: only the graphics mode and the two scales are skipped.
    p.in.skip(12);
    // The rectangle is stored only without this option. Reading it in any case would take the
    // first 16 bytes of the text for it.
    if (!(record.options & noRectangle)) record.rect = p.rect();
    const bool bytes = (record.options & smallCharacters) != 0;
    if (p.in.failed() || length > p.in.left()) return false;
    record.text = lettersOf(p, p.in.bytes(size_t(length) * (bytes ? 1 : 2)), bytes ? 1252 : 0);
    // The test above allows for one byte per character. Ten 16-bit characters with 15 bytes left
    // pass it and are only caught here. The record has no widths, so the font's own are used.
    return !p.in.failed() && !(record.options & glyphNumbers) && drawText(p, record);
}

constexpr EmfEntry entries[] = {
    {Emf::SetTextAlign,
     [](EmfPlay& p) {
         // The former alignment that SetTextAlign() returns may well be 0, so it can't serve as
         // the sign of success.
         SetTextAlign(p.dc, p.in.u32());
         return true;
     }},
    {Emf::SetTextColor, [](EmfPlay& p) { return SetTextColor(p.dc, p.color()) != CLR_INVALID; }},
    {Emf::ExtCreateFontIndirect, createFont},
    {Emf::ExtTextOutA, textOut<false>},
    {Emf::ExtTextOutW, textOut<true>},
    {Emf::PolyTextOutA, polyTextOut<false>},
    {Emf::PolyTextOutW, polyTextOut<true>},
    {Emf::SmallTextOut, smallTextOut},
};
} // namespace

std::span<const EmfEntry> emfTexts() { return entries; }
