// Character sets: which letters of old single-byte texts a font has.
#pragma once

#include "platform/graphics/text.h"

#pragma GCC visibility push(default)
extern "C" {
// Those that a font has all letters of, for KmfFreeEnumeratedCharSets; null when there are none.
BYTE* KmfEnumCharSetsInFont(const LOGFONT* font, int* count);
void KmfFreeEnumeratedCharSets(void* sets);

int KmfGetUserDefaultCharSet();
int KmfGetKeyboardCharSet();
int KmfGetCurrentUnicodeMappingCharSet(); // by which typed characters are read

// Ids of texts for KmfLoadString(): a name and a short one. 0: the set has none.
uint32_t KmfTranslateCharSetToString(int charSet);
uint32_t KmfTranslateCharSetToShortcut(int charSet);

// Names of old fonts end with their script, as "Arial CE": cuts that off, and sets the character set instead.
int KmfDecodeWin16FontName(LOGFONT* font);
}
#pragma GCC visibility pop
