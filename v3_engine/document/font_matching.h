// Finds the installed font for the one that an old drawing names.
#pragma once

#include "platform/graphics/text.h"

// Replaces the name by that of an installed font. If there is none and a substitute is allowed, it takes one of the
// same kind: first by letters or symbols, then by family. Returns false only if it took a substitute.
bool MatchFontFace(LOGFONT* font, bool substituteAllowed);

// Takes the character set and pitch of the installed font. If there is none of that name, it uses the interface's font.
HFONT CreateFontByName(const LOGFONT& like);
