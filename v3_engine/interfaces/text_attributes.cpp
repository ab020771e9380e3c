/*
 * Converts the look of text between the document's CV3TextStyle and the V3TextAttributes of the
 * interfaces. styleOf() and attributesOf() pass lengths through the mapper in opposite directions,
 * with the x scale for indents and the y scale for the space before and after, while line spacing
 * and letter size are taken over unconverted.
 */
#include "v3_engine/interfaces/text_attributes.h"

void setFont(CV3TextStyle& style, const LOGFONT& font) {
    style.fontName = font.lfFaceName;
    style.font.weight = font.lfWeight;
    style.font.italic = font.lfItalic;
    style.font.underline = font.lfUnderline;
    style.font.strikeOut = font.lfStrikeOut;
    style.font.charset = font.lfCharSet;
    style.font.pitchAndFamily = font.lfPitchAndFamily;
    style.TakeFlagsOfFont();
}

CV3TextStyle styleOf(const V3TextAttributes& from, const CV3Mapper& mapper) {
    CV3TextStyle style;
    style.color = CV3Color(from.color);
    // Assigned before setFont(), which ends with TakeFlagsOfFont(); in the other order this line
    // could undo what that call does to the flags.
    style.flags = from.flags;
    setFont(style, from.font);
    style.paragraphOption = from.paragraphOption;
    style.firstIndent = mapper.FromUnitsX(from.firstIndent);
    style.leftIndent = mapper.FromUnitsX(from.leftIndent);
    style.rightIndent = mapper.FromUnitsX(from.rightIndent);
    style.spaceBefore = mapper.FromUnitsY(from.spaceBefore);
    style.spaceAfter = mapper.FromUnitsY(from.spaceAfter);
    style.lineSpacing = from.lineSpacing;
    style.size = from.size;
    return style;
}

V3TextAttributes attributesOf(const CV3TextStyle& letters, const CV3TextStyle& paragraph, const CV3Mapper& mapper) {
    // The two styles may differ: font, colour and size come from the letters, the rest from the
    // paragraph. The values follow the order of the struct's members.
    return {letters.GetFont(letters.font.height),
            letters.color.GetRGB(),
            paragraph.flags,
            paragraph.paragraphOption,
            mapper.ToUnitsX(paragraph.firstIndent),
            mapper.ToUnitsX(paragraph.leftIndent),
            mapper.ToUnitsX(paragraph.rightIndent),
            mapper.ToUnitsY(paragraph.spaceBefore),
            mapper.ToUnitsY(paragraph.spaceAfter),
            paragraph.lineSpacing,
            letters.size};
}
