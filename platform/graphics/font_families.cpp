/*
 * Answers questions about fonts by description or family, on top of the index of installed faces.
 * The enumeration describes each family by its face closest to regular, and skips families whose
 * face can't be opened.
 */
#include "platform/base/text.h"
#include "platform/graphics/font_index.h"
#include "platform/graphics/postscript_name.h"
#include "platform/graphics/text_line.h"

FontEmbedding GetFontEmbedding(const LOGFONT& font) {
    const FontFace* face = matchFace(font).face;
    return face ? face->embedding() : FontEmbedding::Allowed;
}

std::string GetPostScriptName(const LOGFONT& font) {
    const FontFace* face = matchFace(font).face;
    // A substitute's name would mislead: Arial drawn with Liberation Sans gives an empty string.
    return face && equalNoCase(face->family(), font.lfFaceName) ? face->postScriptName() : "";
}

void EnumFontFamilies(HDC dc, std::string_view face, const std::function<bool(const FontFamily&)>& callback) {
    if (!contexts().find(dc) || !callback) return;
    for (const InstalledFamily& installed : installedFamilies()) {
        if (!face.empty() && !equalNoCase(face, installed.name)) continue;
        const InstalledFace* regular = installed.nearest(400, false);
        if (!regular || !FontFace::open(regular->path, regular->index)) continue;
        FontFamily family;
        family.font.lfFaceName = installed.name;
        family.font.lfWeight = regular->weight;
        family.font.lfItalic = regular->italic;
        family.font.lfCharSet = 0;
        family.font.lfHeight = 32;
        // Measured with the provisional character set and height; character set and pitch are then
        // taken from the result.
        family.metrics = metricsOf(family.font);
        family.font.lfCharSet = family.metrics.tmCharSet;
        // In text metrics a set lowest bit means variable pitch, so 0x21 becomes 0x22.
        family.font.lfPitchAndFamily = BYTE((family.metrics.tmPitchAndFamily & 0xF0) |
                                            (family.metrics.tmPitchAndFamily & 1 ? 2 : 1)); // variable or fixed
        family.trueType = true;
        if (!callback(family)) return;
    }
}
