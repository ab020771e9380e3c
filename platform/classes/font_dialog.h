// The font dialog, with effects and colour.
//
//     if (CFontDialog dialog(font, color, *this); dialog.DoModal() == IDOK) use(dialog.font, dialog.color);
#pragma once

#include "platform/classes/choice_controls.h"
#include "platform/classes/dialog.h"
#include "platform/classes/pick_area.h"
#include "platform/graphics/text.h"

#pragma GCC visibility push(default)

class CFontDialog : public CDialog {
public:
    explicit CFontDialog(const LOGFONT& font, COLORREF color = 0, HWND owner = nullptr);

    LOGFONT font; // lfHeight is negative: the size of the em
    COLORREF color;

private:
    const MessageMap& GetMessageMap() const override;
    bool OnInitDialog() override;
    void OnChoice();
    void OnColor();
    void drawSample(HDC dc, const RECT& area) const;

    CListBox families, styles, sizes;
    PickArea sample, colorSample;
};

#pragma GCC visibility pop
