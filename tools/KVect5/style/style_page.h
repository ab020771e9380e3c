// The lowest part of the palette: sets the style of new shapes, and can apply it to the selected ones.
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
    Holder<CKWPalette> palette; // from the document or from a file
    SwatchButton fill, line;
    ValueField width;
};
