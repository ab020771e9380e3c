// The outline that shows where a dragged gallery will be docked.
#pragma once

#include "platform/classes/wnd.h"

class DropMark : public CWnd {
public:
    DropMark(HWND bar, const RECT& place);
    void Move(const RECT& place);

    const MessageMap& GetMessageMap() const override;

private:
    void OnPaint();
};
