/*
 * Measures the characters of a font at a fixed size and compares two such tables to find how far a
 * text must be stretched.
 */
#include "graphic_filters/driver_support/letter_widths.h"

#include "platform/base/text.h"
#include "platform/classes/gdi_objects.h"

LetterWidths widthsOf(const FontClass& font) {
    constexpr int thousandths = 1000;
    constexpr UINT fileLetters = 1252;
    constexpr size_t firstLetter = 32;
    LOGFONT wanted = realizeFont(font);
    // A negative height sets the em rather than the cell, so the measured widths are thousandths
    // of the em.
    wanted.lfHeight = -thousandths;
    const CFont made = CreateFontIndirect(wanted);
    const HDC screen = CreateInformationDC();
    SelectObject(screen, HFONT(made));
    // Codes below 32 keep the width 0.
    LetterWidths widths(256);
    for (size_t code = firstLetter; code < widths.size(); ++code) {
        SIZE size;
        GetTextExtentPoint(screen, toUtf8(std::string(1, char(code)), fileLetters), &size);
        widths[code] = size.cx;
    }
    DeleteDC(screen);
    return widths;
}

double FontStretch::of(std::string_view letters) const {
    if (wanted.empty()) return 1;
    int own = 0, other = 0;
    for (const char letter : letters) {
        // The cast avoids negative indices for characters above 127. Sums of 1000 here and 1200 in
        // `wanted` give 1.2.
        own += used[uint8_t(letter)];
        other += wanted[uint8_t(letter)];
    }
    return own > 0 && other > 0 ? double(other) / own : 1;
}
