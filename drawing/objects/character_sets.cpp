/*
 * Maps character sets to their code pages, display names and the suffixes of old font names, all
 * by searching one table. To find out what a font supports, it decodes the upper half of each code
 * page into letters and asks whether the font has them all. The exported functions are thin
 * wrappers around these searches.
 */
#include "drawing/objects/character_sets.h"

#include <algorithm>
#include <cstdlib>

#include "KVect5Res_objects_ids.h"
#include "drawing/objects/text_services.h"
#include "platform/base/text.h"
#include "platform/graphics/gdi.h"

namespace {
namespace ids = KVect5Res_ids;

struct CharacterSet {
    BYTE number;
    uint32_t name, shortName;
    const char* scripts[3]; // suffixes of old font names
};
constexpr CharacterSet sets[] = {
    {0, ids::WesternSet, ids::WesternSetShort, {"Western"}},
    {238, ids::CentralEuropeanSet, ids::CentralEuropeanSetShort, {"CE"}},
    {204, ids::CyrillicSet, ids::CyrillicSetShort, {"CYR", "Cyrillic"}},
    {161, ids::GreekSet, ids::GreekSetShort, {"Greek"}},
    {162, ids::TurkishSet, ids::TurkishSetShort, {"TUR", "Turkish"}},
    {177, ids::HebrewSet, ids::HebrewSetShort, {"Hebrew", "(Hebrew)"}},
    {178, ids::ArabicSet, ids::ArabicSetShort, {"Arabic", "(Arabic)"}},
    {186, ids::BalticSet, ids::BalticSetShort, {"Baltic"}},
    {163, ids::VietnameseSet, ids::VietnameseSetShort, {"Vietnamese", "(Vietnamese)"}},
    {222, ids::ThaiSet, ids::ThaiSetShort, {"Thai", "(Thai)"}},
};

const CharacterSet* find(int number) {
    const auto* found = std::ranges::find(sets, number, &CharacterSet::number);
    return found == std::end(sets) ? nullptr : found;
}
// Code pages that belong to none of the sets fall back to 0, the Western set.
int setOf(UINT codePage) {
    const auto* found =
        std::ranges::find(sets, codePage, [](const CharacterSet& set) { return codePageOfCharset(set.number); });
    return found == std::end(sets) ? 0 : found->number;
}

// Returns the letters in the upper half of the code page. Combining marks and unassigned codes are omitted.
std::string lettersOf(UINT codePage) {
    constexpr int firstLetter = 0xC0, lastLetter = 0xFE;
    std::string letters;
    for (int byte = firstLetter; byte <= lastLetter; ++byte) {
        const std::string letter = toUtf8(std::string(1, char(byte)), codePage);
        size_t at = 0;
        const char32_t code = nextCodePoint(letter, at);
        // Fonts may support a script without having glyphs for these codes. The last range
        // includes direction marks, such as U+200E for byte 0xFD of the Hebrew code page.
        const bool isMark = (code >= 0x300 && code < 0x370) || (code >= 0x5B0 && code < 0x5D0) ||
                            (code >= 0x64B && code < 0x660) || (code >= 0x2000 && code < 0x2100);
        // The replacement character, control codes and the private use area are what bytes without
        // a letter can decode to.
        const bool isFree = code == 0xFFFD || (code >= 0x80 && code < 0xA0) || (code >= 0xE000 && code < 0xF900);
        if (!isMark && !isFree) letters += letter;
    }
    return letters;
}
} // namespace

BYTE* KmfEnumCharSetsInFont(const LOGFONT* font, int* count) {
    if (!font || !count) return nullptr;
    *count = 0;
    // Room for one byte per set, the most that can be found. It comes from malloc() because
    // KmfFreeEnumeratedCharSets() releases it with free().
    auto* found = static_cast<BYTE*>(std::malloc(std::size(sets)));
    const HDC dc = CreateCompatibleDC(nullptr);
    const HFONT handle = CreateFontIndirect(*font);
    SelectObject(dc, handle);
    // If the allocation failed, nothing is counted and the result is null.
    for (const CharacterSet& set : sets)
        if (found && FontHasCharacters(dc, lettersOf(codePageOfCharset(set.number)))) found[(*count)++] = set.number;
    // The context goes first, because a font can't be deleted while it is selected into one.
    DeleteDC(dc);
    DeleteObject(handle);
    // An empty result is freed here, so callers have nothing to release when they get null.
    if (*count == 0) std::free(std::exchange(found, nullptr));
    return found;
}
void KmfFreeEnumeratedCharSets(void* found) { std::free(found); }

int KmfGetUserDefaultCharSet() { return setOf(oldTextCodePage()); }
// Keyboards don't have their own character set on this system.
int KmfGetKeyboardCharSet() { return KmfGetUserDefaultCharSet(); }
int KmfGetCurrentUnicodeMappingCharSet() { return setOf(KmfGetCurrentUnicodeMappingACP()); }

uint32_t KmfTranslateCharSetToString(int charSet) {
    const CharacterSet* set = find(charSet);
    return set ? set->name : 0;
}
uint32_t KmfTranslateCharSetToShortcut(int charSet) {
    const CharacterSet* set = find(charSet);
    return set ? set->shortName : 0;
}

// Only the word after the last blank is compared, ignoring case. "Arial CE" becomes "Arial" with
// set 238, while "Times New Roman" ends with no known script and stays unchanged, with 0 as the
// result.
int KmfDecodeWin16FontName(LOGFONT* font) {
    const size_t blank = font ? font->lfFaceName.rfind(' ') : std::string::npos;
    if (blank == std::string::npos) return 0;
    for (const CharacterSet& set : sets)
        for (const char* script : set.scripts) {
            // Sets with fewer than three suffixes have null pointers in the remaining places.
            if (!script || !equalNoCase(font->lfFaceName.substr(blank + 1), script)) continue;
            font->lfCharSet = set.number;
            font->lfFaceName.resize(blank);
            return 1;
        }
    return 0;
}
