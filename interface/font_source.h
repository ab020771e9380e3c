// The fonts that can be chosen for texts on pictures: those of the drawing library or, if that isn't installed, those
// of the desktop.
#pragma once

#include "common/drawing/fonts.h"
#include "platform/graphics/text.h"

class FontSource {
public:
    FontSource();

    int count() const;
    std::string name(int index) const;
    HBITMAP symbol(int index) const; // a symbol for the type of the font, on a white background; null if there is none
    bool describe(int index, LOGFONT& font) const;

    // Registers for changes of the list. Returns -1 if there are no notifications.
    int advise(IVnxFontChanges& changes) const;
    void unadvise(int cookie) const;

private:
    Holder<IVnxFontManager> manager;
};
