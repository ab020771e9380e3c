// Shows a page under the grid of paper sheets that it is spread over. A click switches a sheet on or off; so does the
// space bar for the sheet with the focus, which the arrow keys move.
#pragma once

#include <functional>
#include <vector>

#include "common/drawing/printing.h"
#include "platform/classes/gdi_objects.h"
#include "platform/classes/wnd.h"
#include "platform/windows/controls/control_styles.h"

class IVnxDocument;

class CTileGridCtrl : public CWnd {
public:
    // The flags are given row by row. The document is used only during this call.
    void SetUp(IVnxDocument& document, int page, const SheetGrid& newGrid, std::vector<char> newChosen);
    void ChooseAll(bool on);
    const std::vector<char>& GetChosen() const { return chosen; }

    std::function<void()> onChanged;

private:
    const MessageMap& GetMessageMap() const override;
    void OnPaint();
    void OnLButtonDown(UINT keys, POINT point);
    Answer OnKeyDown(int key);
    void OnFocus();
    UINT OnGetDlgCode() { return DLGC_WANTARROWS; }

    void layOut(const RECT& page);
    RECT placeOf(int index) const;
    void choose(int index);
    void draw(HDC dc) const;

    SheetGrid grid;
    std::vector<char> chosen;
    int current = 0;
    double scale = 1, left = 0, top = 0; // pixels per document unit, and the corner of the page
    CBitmap ground;                      // the page and its surroundings
    CBrush pattern;                      // covers what isn't printed
};
