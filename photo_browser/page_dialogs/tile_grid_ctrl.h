// A page under the sheets of paper that it is spread over. A click chooses a sheet or leaves it out, and so does the
// space bar for the one that the arrow keys have reached.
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
    // Sheets stand row by row. The document is the caller's; its page is drawn once.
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
    double scale = 1, left = 0, top = 0; // of the page's corner, in pixels
    CBitmap ground;                      // the page, and what lies around it
    CBrush pattern;                      // over what isn't printed
};
