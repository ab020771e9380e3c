// The lowest part of the palette: the looks of new shapes, and a way to give them to those that are selected.
#pragma once

#include "drawing/services/palette.h"
#include "tools/KVect5/palette/palette_page.h"
#include "tools/KVect5/style/shape_style.h"
#include "tools/KVect5/style/swatch_button.h"

class StylePage : public PalettePage {
public:
    StylePage();
    const ShapeStyle& chosen() const { return style; }
    void setFill(COLORREF color);
    void connect(const Holder<HostState>& commandsOfDocument, const LengthUnit& unit) override;

private:
    const MessageMap& GetMessageMap() const override;
    bool OnInitDialog() override;
    void OnFill() { chooseColor(fill, style.fill); }
    void OnLine() { chooseColor(line, style.line); }
    void OnWidth();
    void OnMore();
    void chooseColor(SwatchButton& button, std::optional<COLORREF>& color);

    ShapeStyle style;
    LengthUnit lengths;
    Holder<CKWPalette> palette; // the document's, or one from a file
    SwatchButton fill, line;
    ValueField width;
};
