// What floats above a header while one of its columns is dragged.
#pragma once

#include <functional>

#include "interface/flat_header_ctrl.h"

class CFlatHeaderCtrl::DraggedColumn : public CWnd {
public:
    using Draw = std::function<void(HDC, RECT)>;
    DraggedColumn(HWND header, const RECT& column, Draw draw);
    void follow(int x); // within the header

private:
    const MessageMap& GetMessageMap() const override;
    void OnPaint();

    const HWND header;
    const SIZE size;
    const Draw draw;
};

// One arrow above and one below the gap.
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
