/*
 * Compares styles, merges parts of one style into another, and applies such a merge to characters.
 * Parts are bits of V3LookPart: differentParts() returns them, restyled() and restyle() take them.
 * restyle() merges each old style only once, and converts character codes where the code page
 * changes.
 */
#include "v3_engine/texts/restyling.h"

#include <map>

#include "v3_engine/texts/char_measure.h"

// A different size and colour give 2 | 64 = 66. Faces are compared by name alone.
uint32_t differentParts(const CV3TextStyle& one, const CV3TextStyle& other) {
    const CV3TextStyle::Font &a = one.font, &b = other.font;
    const std::pair<V3LookPart, bool> parts[] = {
        {fontFace, one.fontName != other.fontName},
        {fontSize, one.size != other.size},
        {fontWeight, a.weight != b.weight},
        {italicSlant, a.italic != b.italic},
        {underlining, a.underline != b.underline},
        {strikingOut, a.strikeOut != b.strikeOut},
        {letterColor, one.color.GetRGB() != other.color.GetRGB()},
    };
    uint32_t different = 0;
    for (const auto& [part, differs] : parts)
        if (differs) different |= part;
    return different;
}

CV3TextStyle restyled(CV3TextStyle style, const CV3TextStyle& like, uint32_t parts) {
    constexpr uint32_t alignments =
        CV3TextStyle::left | CV3TextStyle::right | CV3TextStyle::justified | CV3TextStyle::centered;
    if (parts & fontFace) {
        style.fontName = like.fontName;
        // The character set goes with the face, which is why restyle() may have to convert codes.
        style.font.charset = like.font.charset;
        style.font.outPrecision = like.font.outPrecision;
        style.font.clipPrecision = like.font.clipPrecision;
        style.font.quality = like.font.quality;
        style.font.pitchAndFamily = like.font.pitchAndFamily;
    }
    if (parts & fontSize) style.size = like.size;
    if (parts & fontWeight) style.font.weight = like.font.weight;
    if (parts & italicSlant) style.font.italic = like.font.italic;
    if (parts & underlining) style.font.underline = like.font.underline;
    if (parts & strikingOut) style.font.strikeOut = like.font.strikeOut;
    if (parts & letterColor) style.color = like.color;
    // The old alignment bits are cleared first, otherwise two alignments could be set at once.
    if (parts & textAlignment) style.flags = (style.flags & ~alignments) | like.GetAlignment();
    style.TakeFlagsOfFont();
    return style;
}

void restyle(std::span<CV3TextChar> characters, const std::shared_ptr<CV3TextStyles>& styles, const CV3TextStyle& like,
             uint32_t parts) {
    // Holds copies, so they don't depend on the old style while characters are given new ones.
    // Characters of one old style can end up with different character sets, each needing a style
    // of its own.
    struct New {
        CV3TextStyle old, style;
        std::map<uint8_t, CV3TextStyleUse> uses; // by character set
    };
    std::map<uint32_t, New> known; // by the handles of the old styles
    for (CV3TextChar& character : characters) {
        const auto [found, isFirst] = known.try_emplace(character.style.GetHandle());
        New& look = found->second;
        if (isFirst) {
            look.old = character.GetStyle() ? *character.GetStyle() : plainTextStyle();
            look.style = restyled(look.old, like, parts);
        }
        uint8_t charset = look.style.font.charset;
        if (look.old.GetCodePage() != look.style.GetCodePage()) {
            CV3TextStyle style = look.style;
            // Goes from the old code page to letters and from there to the new code page.
            // ToBytes() gets a copy of the style, whose character set is read afterwards.
            const std::optional<std::string> code =
                style.ToBytes(look.old.ToLetters(std::string(1, char(character.code))));
            if (code && code->size() == 1) character.code = uint8_t(code->front());
            // A letter that can't be converted keeps its code and its old character set, so that
            // the code still means the same letter. The other parts of its look do change.
            charset = code ? style.font.charset : look.old.font.charset;
        }
        CV3TextStyleUse& use = look.uses[charset];
        // No handle yet means that this is the first character with this combination. Later ones
        // share the style that is added here.
        if (!use.GetHandle()) {
            CV3TextStyle style = look.style;
            style.font.charset = charset;
            use = addTextStyle(styles, style);
        }
        character.style = use;
    }
}
