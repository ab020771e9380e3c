// Which installed font stands for the one that an old drawing names.
#pragma once

#include "platform/graphics/text.h"

// Makes the font name an installed face. When there is none of its name, and a substitute is allowed, it gets one of
// the same kind: letters or signs, then the family. False: it has got a substitute.
bool MatchFontFace(LOGFONT* font, bool substituteAllowed);

// With the character set and pitch of the installed face; without one of that name, in the interface's font.
HFONT CreateFontByName(const LOGFONT& like);
