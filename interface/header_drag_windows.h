// The windows that float above a header while a column is dragged.
#pragma once

#include <functional>

#include "interface/flat_header_ctrl.h"

class CFlatHeaderCtrl::DraggedColumn : public CWnd {
public:
    using Draw = std::function<void(HDC, RECT)>;
    DraggedColumn(HWND header, const RECT& column, Draw draw);
    void follow(int x); // x: in coordinates of the header

private:
    const MessageMap& GetMessageMap() const override;
    void OnPaint();

    const HWND header;
    const SIZE size;
    const Draw draw;
};

// Two arrows that show the position above and below the header.
class CFlatHeaderCtrl::DropMark : public CWnd {
public:
    DropMark(HWND header, int headerHeight);
    void moveTo(int x);

private:
    const MessageMap& GetMessageMap() const override;
    void OnPaint();

    const HWND header;
    const int height;
};
