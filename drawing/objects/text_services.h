// Fonts and character sets of the user's system, for texts in drawings.
#pragma once

#include <string>

#include "platform/graphics/text.h"
#include "platform/objects/unknown.h"

class IVnxDocument;

#pragma GCC visibility push(default)
extern "C" {
// Enclose an import: all missing fonts are reported to the user in a single message. Calls may be nested.
void KmfBeginFontSubstitution();
void KmfEndFontSubstitution();
// The code page for typed characters that aren't Unicode. The user can choose it.
uint32_t KmfGetCurrentUnicodeMappingACP();
}
// A message that names the missing fonts of a document; "" if it has all. For documents that were read in the
// background, where the functions above show nothing.
std::string missingFontsText(IVnxDocument& document);
#pragma GCC visibility pop

void noteMissingFont(const std::string& name);
bool isInstalledFont(const std::string& name);
// `flags` are those of font styles, `em` is in device units.
LOGFONT logFontOf(const std::string& face, uint32_t flags, uint32_t charSet, double em);
