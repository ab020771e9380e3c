// A button that shows a colour, or a diagonal line if there is none. A click opens the palette of colours.
#pragma once

#include <optional>

#include "platform/classes/basic_controls.h"

class SwatchButton : public CButton {
public:
    void setColor(std::optional<COLORREF> newColor);
    std::optional<COLORREF> color() const { return shown; }

private:
    const MessageMap& GetMessageMap() const override;
    void OnDrawItem(const DRAWITEMSTRUCT& item);

    std::optional<COLORREF> shown;
};

void drawSwatch(HDC dc, const RECT& place, std::optional<COLORREF> color);
