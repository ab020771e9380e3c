// The part of the palette for letters. It adds a list of fonts to the usual values.
#pragma once

#include "interface/font_combo.h"
#include "tools/KVect5/palette/palette_page.h"

class TextPage : public PalettePage {
public:
    using PalettePage::PalettePage;
    void connect(const Holder<HostState>& commandsOfDocument, const LengthUnit& unit) override;
    void showValue(int item) override;
    static int usualFont(); // the ID of the default font in the font manager

private:
    bool OnInitDialog() override;
    Answer OnCommand(UINT id, int code, HWND control) override;

    CFontCombo fonts;
};
