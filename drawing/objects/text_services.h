// What texts in drawings need of the user's system.
#pragma once

#include <string>

#include "platform/graphics/text.h"
#include "platform/objects/unknown.h"

#pragma GCC visibility push(default)
extern "C" {
// Around an import: the user hears once of all fonts that are missing. Pairs nest.
void KmfBeginFontSubstitution();
void KmfEndFontSubstitution();
// The code page by which typed characters that aren't Unicode are read, as the user chose it.
uint32_t KmfGetCurrentUnicodeMappingACP();
}
#pragma GCC visibility pop

void noteMissingFont(const std::string& name);
bool isInstalledFont(const std::string& name);
// The flags are those of font styles; the em is in units of the device.
LOGFONT logFontOf(const std::string& face, uint32_t flags, uint32_t charSet, double em);
