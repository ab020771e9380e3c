// Character sets of old single-byte texts, and which of them a font supports.
#pragma once

#include "platform/graphics/text.h"

#pragma GCC visibility push(default)
extern "C" {
// Returns the character sets whose letters are all in the font; free them with KmfFreeEnumeratedCharSets(). Null if
// there are none.
BYTE* KmfEnumCharSetsInFont(const LOGFONT* font, int* count);
void KmfFreeEnumeratedCharSets(void* sets);

int KmfGetUserDefaultCharSet();
int KmfGetKeyboardCharSet();
int KmfGetCurrentUnicodeMappingCharSet(); // the one that converts typed characters

// Return ids of texts for KmfLoadString(): the full and the short name. 0: there is none.
uint32_t KmfTranslateCharSetToString(int charSet);
uint32_t KmfTranslateCharSetToShortcut(int charSet);

// Names of old fonts end with their script, like "Arial CE". Removes it from the name and sets the character set.
int KmfDecodeWin16FontName(LOGFONT* font);
}
#pragma GCC visibility pop
