// Lets the user choose a colour from a palette, or no colour. Palettes can be loaded from a file.
#pragma once

#include <optional>

#include "drawing/services/palette.h"
#include "platform/classes/dialog.h"
#include "platform/classes/pick_area.h"

class ColorsDialog : public CDialog {
public:
    ColorsDialog(std::optional<COLORREF> color, Holder<CKWPalette> palette, HWND owner);

    std::optional<COLORREF> color;
    Holder<CKWPalette> palette; // the palette that the user has chosen

private:
    const MessageMap& GetMessageMap() const override;
    bool OnInitDialog() override;
    void OnOther();
    void OnOpenPalette();
    void OnSavePalette();
    void draw(HDC dc, const RECT& area) const;
    void pick(POINT at);
    std::string askForFile(bool toSave);

    int count() const { return 1 + (palette ? int(palette->GetCount()) : 0); } // the first field is for no colour
    std::optional<COLORREF> colorAt(int place) const;
    int columns(const RECT& area) const;

    PickArea grid;
};
