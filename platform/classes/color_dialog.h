// The colour dialog.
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

    COLORREF color;                          // the initial colour, then the chosen one
    std::array<COLORREF, 16> customColors{}; // a palette that the user can change

private:
    const MessageMap& GetMessageMap() const override;
    bool OnInitDialog() override;
    void OnNumber();
    void OnWeb();
    void OnKeep();
    // Source: the field in which the user is typing, which isn't changed.
    void show(COLORREF changed, HWND source = nullptr);
    void drawPlane(HDC dc, const RECT& area) const;
    void drawHues(HDC dc, const RECT& area) const;
    void drawOwn(HDC dc, const RECT& area) const;
    void pickHue(POINT point);
    void pickOnPlane(POINT point);
    void pickOwn(POINT point);

    PickArea plane, hues, sample, own;
    double hue = 0, saturation = 0, value = 0; // 0 to 6, then 0 to 1; greys keep the previously chosen hue
    size_t chosen = 0;                         // index in customColors
    COLORREF before;
    bool showing = false;
};

#pragma GCC visibility pop
