// The fonts to choose from for texts on pictures: those of the drawing library, or the desktop's while there is none.
#pragma once

#include "common/drawing/fonts.h"
#include "platform/graphics/text.h"

class FontSource {
public:
    FontSource();

    int count() const;
    std::string name(int index) const;
    HBITMAP symbol(int index) const; // of its kind, on white; null: none
    bool describe(int index, LOGFONT& font) const;

    // Told when fonts come and go. -1: nobody tells.
    int advise(IVnxFontChanges& changes) const;
    void unadvise(int cookie) const;

private:
    Holder<IVnxFontManager> manager;
};
