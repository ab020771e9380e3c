/*
 * Turns styled characters into one flat block of bytes and back, and encodes UTF-8 letters in the
 * character sets of styles. A block is a head, the characters, the styles, and a table that ties
 * each style's handle to its position among the styles. It contains no offsets, so writer and
 * reader must keep to this same order. Reading checks version and size first, then finds each
 * character's style through the table and joins neighbours of one style, so the result doesn't
 * depend on a document.
 */
#include "v3_engine/texts/text_block.h"

#include <cstring>
#include <map>

#include "platform/base/text.h"
#include "v3_engine/texts/char_measure.h"

namespace {
constexpr uint32_t ownVersion = 2;

struct Head {
    uint32_t version = ownVersion, characters = 0, styles = 0;
    CV3TextSource source;
};
struct StoredStyle {
    char name[255] = {}, fontName[257] = {};
    CV3TextStyle::Font font;
    char face[32] = {}; // the font name again
    COLORREF color = 0;
    uint32_t flags = 0;
    int32_t paragraphOption = 0;
    int32_t firstIndent = 0, leftIndent = 0, rightIndent = 0, spaceBefore = 0, spaceAfter = 0;
    float lineSpacing = 0, size = 0;
};
struct StyleNumber {
    uint32_t number = 0, handle = 0;
};
// These records are copied to and from the block as they lie in memory, so a field that changes
// their size changes the format. The two names take 255 + 257 = 512 of the 612 bytes.
static_assert(sizeof(Head) == 20 && sizeof(StoredStyle) == 612 && sizeof(StyleNumber) == 8);

// Stored texts end with a zero.
template <size_t size>
void store(char (&to)[size], const std::string& text) {
    // Leaves room for the final zero, which isn't written here: `to` must already be filled with
    // zeros. A face of 32 bytes takes at most 31 bytes of the name.
    const std::string bytes = fromUtf8(text).substr(0, size - 1);
    std::memcpy(to, bytes.data(), bytes.size());
}
template <size_t size>
std::string letters(const char (&stored)[size]) {
    // An array that is full, without a final zero, is read to its end and not beyond.
    return toUtf8({stored, strnlen(stored, size)});
}

StoredStyle stored(const CV3TextStyle& style) {
    StoredStyle to;
    store(to.name, style.name);
    store(to.fontName, style.fontName);
    // Only written: styleOf() takes the font name from `fontName` alone.
    store(to.face, style.fontName);
    to.font = style.font;
    to.color = style.color.GetRGB();
    to.flags = style.flags;
    to.paragraphOption = style.paragraphOption;
    to.firstIndent = style.firstIndent;
    to.leftIndent = style.leftIndent;
    to.rightIndent = style.rightIndent;
    to.spaceBefore = style.spaceBefore;
    to.spaceAfter = style.spaceAfter;
    to.lineSpacing = style.lineSpacing;
    to.size = style.size;
    return to;
}

CV3TextStyle styleOf(const StoredStyle& from) {
    CV3TextStyle style;
    style.name = letters(from.name);
    style.fontName = letters(from.fontName);
    style.font = from.font;
    style.color = CV3Color(from.color);
    style.flags = from.flags;
    style.paragraphOption = from.paragraphOption;
    style.firstIndent = from.firstIndent;
    style.leftIndent = from.leftIndent;
    style.rightIndent = from.rightIndent;
    style.spaceBefore = from.spaceBefore;
    style.spaceAfter = from.spaceAfter;
    style.lineSpacing = from.lineSpacing;
    style.size = from.size;
    // Has to come last, since it works on the values that were just taken from the block.
    style.MakeSound();
    return style;
}

template <typename Record>
void append(std::vector<uint8_t>& bytes, const Record& record) {
    const auto* from = reinterpret_cast<const uint8_t*>(&record);
    bytes.insert(bytes.end(), from, from + sizeof record);
}
// Moves `bytes` past the records, so successive calls walk through the block. It doesn't check the
// length: the caller must make sure that `count` records are there.
template <typename Record>
std::vector<Record> take(std::span<const uint8_t>& bytes, size_t count) {
    std::vector<Record> records(count);
    // With no records both pointers may be null, which memcpy() doesn't allow even for a size of
    // 0.
    if (count > 0) std::memcpy(static_cast<void*>(records.data()), bytes.data(), count * sizeof(Record));
    bytes = bytes.subspan(count * sizeof(Record));
    return records;
}
} // namespace

std::vector<uint8_t> writeTextBlock(std::span<const CV3TextChar> characters, const CV3Mapper& mapper,
                                    CV3TextSource source) {
    // The map's order numbers the styles: both loops below go through it the same way. Handles 7
    // and 3 are stored as style 3, then style 7, with the table {0, 3}, {1, 7}.
    std::map<uint32_t, const CV3TextStyle*> styles; // by handle
    for (const CV3TextChar& character : characters)
        styles[character.style.GetHandle()] = character.GetStyle() ? character.GetStyle() : &plainTextStyle();
    std::vector<uint8_t> bytes;
    append(bytes, Head{ownVersion, uint32_t(characters.size()), uint32_t(styles.size()), source});
    CV3CharMeasures measures(mapper);
    for (const CV3TextChar& character : characters)
        append(bytes, CV3StoredChar(character, measures));
    for (const auto& [handle, style] : styles)
        append(bytes, stored(*style));
    uint32_t number = 0;
    for (const auto& [handle, style] : styles)
        append(bytes, StyleNumber{number++, handle});
    return bytes;
}

CV3TextBlock readTextBlock(std::span<const uint8_t> bytes) {
    if (bytes.size() < sizeof(Head)) return {};
    const Head head = take<Head>(bytes, 1)[0];
    if (head.version < ownVersion) return {CV3TextBlock::outdated, {}, {}};
    // The counts come from the block itself, so this must be checked before take() allocates and
    // copies. It needs 64 bits: 7,000,000 styles take 620 bytes each, or 4,340,000,000, which is
    // more than 32 bits hold. Surplus bytes at the end are accepted.
    const uint64_t needed = uint64_t(head.characters) * sizeof(CV3StoredChar) +
                            uint64_t(head.styles) * (sizeof(StoredStyle) + sizeof(StyleNumber));
    if (needed > bytes.size()) return {};
    const auto characters = take<CV3StoredChar>(bytes, head.characters);
    const auto styles = take<StoredStyle>(bytes, head.styles);
    std::map<uint32_t, CV3TextStyle> byHandle;
    for (const StyleNumber& each : take<StyleNumber>(bytes, head.styles)) {
        if (each.number >= styles.size()) return {};
        byHandle[each.handle] = styleOf(styles[each.number]);
    }
    CV3TextBlock block{CV3TextBlock::sound, head.source, {}};
    for (const CV3StoredChar& character : characters) {
        // A zero ends the text early; the styles of the characters behind it aren't looked up.
        if (character.code == 0) break;
        if (block.texts.empty() || block.texts.back().handle != character.style) {
            const auto style = byHandle.find(character.style);
            if (style == byHandle.end()) return {};
            block.texts.push_back({{}, style->second, character.style});
        }
        block.texts.back().codes += char(character.code);
    }
    return block;
}

std::vector<CV3LooseText> encodeLetters(const std::string& letters, const CV3TextStyle& like) {
    std::vector<CV3LooseText> texts = {{{}, like}};
    // Usually one character set contains all letters.
    if (std::optional<std::string> codes = texts[0].style.ToBytes(letters)) {
        texts[0].codes = std::move(*codes);
        return texts;
    }
    // ToBytes() can change the character set of the style it is called on, so the failed attempt
    // for all letters must not leave its mark here.
    texts[0].style = like;
    for (size_t at = 0; at < letters.size();) {
        const size_t start = at;
        nextCodePoint(letters, at);
        // Each letter first tries the style of the text before it, so neighbours stay together
        // until one needs another set. If that is the very first letter, texts[0] remains with no
        // codes.
        CV3TextStyle style = texts.back().style;
        const uint8_t charset = style.font.charset;
        const std::string codes = style.ToBytes(letters.substr(start, at - start)).value_or("?");
        if (style.font.charset != charset) texts.push_back({{}, style});
        texts.back().codes += codes;
    }
    return texts;
}
