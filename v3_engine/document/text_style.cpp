/*
 * Stores text styles, turns them into fonts, and converts old single-byte texts to UTF-8 and back.
 * GetFont settles the character set; GetCodePage, ToLetters and ToBytes build on its result, so
 * that they agree on what a byte means. Styles are shared in a pool for each document:
 * addTextStyle puts in a nameless copy, and CV3TextStyleMove carries the styles of moved texts
 * over to another pool.
 */
#include "v3_engine/document/text_style.h"

#include "Ie5kmf3xRes_engine_ids.h"
#include "drawing/objects/character_sets.h"
#include "platform/base/text.h"
#include "platform/graphics/metafiles/symbol_text.h"
#include "v3_engine/base/engine.h"
#include "v3_engine/document/font_matching.h"

namespace {
const PersistentClass<CV3TextStyle> styles("text style");
const PersistentClass<CV3TextStyleEntry> entries("shared text style");

// For damaged files: limits the size of letters and lines.
float sound(float points) { return points >= 0 ? std::min(points, 10000.0f) : 0; }

// Fonts with Central European letters had separate names that end with CE.
void cutRegion(std::string& face) {
    // "Arial CE" becomes "Arial".
    if (face.ends_with(" CE")) face.resize(face.size() - 3);
}
} // namespace

void CV3TextStyle::Exchange(CV3Archive& archive, uint32_t) {
    // Works on copies, so that saving with neutral names leaves the style itself unchanged.
    // Loading takes them over at the end. The same calls read and write, so their order is the
    // order in the file.
    std::string storedName = name, face = fontName;
    Font stored = font;
    if (!archive.IsLoading() && archive.context.neutralNames) {
        if (name == "Základní" || name == "Normal") storedName = engineText(Ie5kmf3xRes_ids::NormalStyle);
        cutRegion(face);
        stored.charset = 0;
    }
    archive.Text(storedName);
    archive.Text(face);
    archive.Values(stored.height, stored.width, stored.escapement, stored.orientation, stored.weight);
    archive.Values(stored.italic, stored.underline, stored.strikeOut, stored.charset, stored.outPrecision,
                   stored.clipPrecision, stored.quality, stored.pitchAndFamily);
    std::string faceAgain = face; // the name is stored a second time with the font
    archive.Text(faceAgain);
    archive.Record(color);
    archive.Values(paragraphOption, flags, firstIndent, leftIndent, rightIndent, spaceBefore, spaceAfter, lineSpacing,
                   size);
    int32_t count = int32_t(values.size());
    archive.Value(count);
    // A negative count is read as 0.
    values.resize(archive.Fitting(uint32_t(std::max(count, 0)), sizeof(int32_t)));
    archive.Bytes(values.data(), values.size() * sizeof(int32_t));
    if (!archive.IsLoading()) return;
    name = std::move(storedName);
    fontName = std::move(face);
    font = stored;
    MakeSound();
}

// Negative and NaN values become 0 and those above 10000 become 10000, for the size in points as
// well as for the spacing in percent.
void CV3TextStyle::MakeSound() {
    size = sound(size);
    lineSpacing = sound(lineSpacing);
    TakeFlagsOfFont();
}

void CV3TextStyle::TakeFlagsOfFont() {
    // The alignment bits are kept: flags 0x1002 with a font that is only underlined become 0x1008.
    flags &= ~uint32_t(italicText | struckOut | underlinedText);
    flags |=
        (font.italic ? italicText : 0u) | (font.strikeOut ? struckOut : 0u) | (font.underline ? underlinedText : 0u);
}

LOGFONT CV3TextStyle::GetFont(LONG height) const {
    LOGFONT found;
    found.lfHeight = height;
    found.lfWeight = font.weight;
    found.lfItalic = font.italic != 0;
    found.lfUnderline = font.underline != 0;
    found.lfStrikeOut = font.strikeOut != 0;
    found.lfCharSet = font.charset;
    found.lfPitchAndFamily = font.pitchAndFamily;
    found.lfFaceName = fontName;
    KmfDecodeWin16FontName(&found);
    constexpr BYTE anyCharset = 1;
    LOGFONT asNamed = found;
    // Only the copy for the test gets this value. If the face has no signs, the result keeps 0,
    // which GetCodePage relies on to choose the user's code page.
    if (found.lfCharSet == 0) asNamed.lfCharSet = anyCharset; // 0 means that no character set was chosen
    if (hasSigns(asNamed)) found.lfCharSet = symbolCharset;
    return found;
}

UINT CV3TextStyle::GetCodePage() const {
    constexpr BYTE western = 0; // also if no character set was chosen
    // Asks GetFont instead of reading font.charset, because a font of signs may be stored with
    // character set 0. The height doesn't matter here.
    const BYTE charset = GetFont(0).lfCharSet;
    // Symbols are typed with the keys of western letters.
    if (charset == symbolCharset) return codePageOfCharset(western);
    return charset == western ? CP_ACP : codePageOfCharset(charset);
}

std::string CV3TextStyle::ToLetters(std::string_view bytes) const {
    const LOGFONT own = GetFont(0);
    return own.lfCharSet == symbolCharset ? symbolText(own, bytes) : toUtf8(bytes, GetCodePage());
}

// Letters that the symbol font doesn't have are stored as the keys that type them.
static std::optional<std::string> signsOf(const LOGFONT& font, std::string_view letters, UINT codePage) {
    std::string bytes;
    for (size_t at = 0; at < letters.size();) {
        const size_t start = at;
        // Moves `at` behind the letter, so that `letter` holds all bytes of one code point.
        nextCodePoint(letters, at);
        const std::string_view letter = letters.substr(start, at - start);
        const auto sign = symbolBytes(font, letter);
        bytes += sign ? *sign : fromUtf8(letter, codePage);
        // A letter that the code page lacks doesn't survive the way there and back.
        if (!sign && toUtf8(fromUtf8(letter, codePage), codePage) != letter) return std::nullopt;
    }
    return bytes;
}

std::optional<std::string> CV3TextStyle::ToBytes(const std::string& letters) {
    if (const LOGFONT own = GetFont(0); own.lfCharSet == symbolCharset) return signsOf(own, letters, GetCodePage());
    constexpr uint8_t charsets[] = {0, 238, 204, 161, 162, 186}; // western, central, Cyrillic, Greek, Turkish, Baltic
    // The bytes are valid only if they convert back to exactly the same letters.
    const auto encoded = [&](const CV3TextStyle& style) -> std::optional<std::string> {
        std::string bytes = fromUtf8(letters, style.GetCodePage());
        if (style.ToLetters(bytes) != letters) return std::nullopt;
        return bytes;
    };
    // The style's own set comes first, so it changes only when it must. For example, "Ж" in a
    // style with set 161 fails there, with 0 if the user's code page is western, and with 238; 204
    // succeeds and is kept.
    if (auto bytes = encoded(*this)) return bytes;
    // Sets are tried on a copy, so the style stays as it was if none fits.
    CV3TextStyle other = *this;
    for (const uint8_t charset : charsets) {
        other.font.charset = charset;
        auto bytes = encoded(other);
        if (!bytes) continue;
        font.charset = charset;
        return bytes;
    }
    return std::nullopt;
}

void CV3TextStyleEntry::Exchange(CV3Archive& archive, uint32_t) {
    archive.Value(uses);
    // An unused entry is stored as its count alone, with no style behind it.
    if (uses == 0 || archive.Failed()) return;
    // Record needs a style it may change, but shared ones are const, so a copy is written. An
    // entry without a value writes a default style, since a count above 0 promises one.
    const auto style =
        archive.IsLoading() || !value ? std::make_shared<CV3TextStyle>() : std::make_shared<CV3TextStyle>(*value);
    archive.Record(*style);
    if (archive.IsLoading()) value = style;
}

// A style without a name equals any other one that looks the same.
bool CV3TextStyleEntry::Equals(const std::shared_ptr<const CV3TextStyle>& style) const {
    if (!value || !style) return false;
    const CV3TextStyle &a = *value, &b = *style;
    // The height and pitch of the font, `paragraphOption` and `values` are not compared, so styles
    // that differ only in these are merged.
    const auto look = [](const CV3TextStyle& of) {
        return std::tie(of.fontName, of.color.rgb, of.flags, of.font.weight, of.font.italic, of.font.underline,
                        of.font.strikeOut, of.font.charset, of.firstIndent, of.leftIndent, of.rightIndent,
                        of.spaceBefore, of.spaceAfter, of.lineSpacing, of.size);
    };
    return (a.name == b.name || a.name == " " || b.name == " ") && look(a) == look(b);
}

CV3TextStyleUse addTextStyle(const std::shared_ptr<CV3TextStyles>& styles, const CV3TextStyle& style) {
    const auto copy = std::make_shared<CV3TextStyle>(style);
    copy->name.assign(1, ' ');
    LOGFONT font = copy->GetFont(0);
    MatchFontFace(&font, false);
    // Only the family is taken from the matched font; the style keeps the face name it was given.
    copy->font.pitchAndFamily = font.lfPitchAndFamily; // used to find a substitute on other computers
    return {styles, styles->AddValue(copy)};
}

void CV3TextStyleMove::operator()(CV3TextStyleUse& style) {
    const CV3TextStyleEntry* entry = style.GetEntry();
    if (style.GetPool() == to || !entry) return;
    // Each old style is added once, and later texts get the remembered use, even if it is empty
    // because the pool was full. Handles are only unique within one pool, so a mover must serve a
    // single source document.
    const auto [known, isNew] = moved.try_emplace(style.GetHandle());
    if (isNew) known->second = addTextStyle(to, *entry->value);
    style = known->second;
}
