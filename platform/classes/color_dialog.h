// Asks for a colour.
//
//     if (CColorDialog dialog(color, *this); dialog.DoModal() == IDOK) color = dialog.color;
#pragma once

#include <array>

#include "platform/classes/dialog.h"
#include "platform/classes/pick_area.h"

#pragma GCC visibility push(default)

class CColorDialog : public CDialog {
public:
    explicit CColorDialog(COLORREF color = 0, HWND owner = nullptr);

    COLORREF color;                          // asked for and given back
    std::array<COLORREF, 16> customColors{}; // to choose from; the user may replace them

private:
    const MessageMap& GetMessageMap() const override;
    bool OnInitDialog() override;
    void OnNumber();
    void OnWeb();
    void OnKeep();
    void show(COLORREF changed, HWND source = nullptr); // source: the field that the user types in
    void drawPlane(HDC dc, const RECT& area) const;
    void drawHues(HDC dc, const RECT& area) const;
    void drawOwn(HDC dc, const RECT& area) const;
    void pickHue(POINT point);
    void pickOnPlane(POINT point);
    void pickOwn(POINT point);

    PickArea plane, hues, sample, own;
    double hue = 0, saturation = 0, value = 0; // 0 to 6, 0 to 1; greys keep the hue that was chosen before
    size_t chosen = 0;                         // among the own colours
    COLORREF before;
    bool showing = false;
};

#pragma GCC visibility pop
