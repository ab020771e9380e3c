// Shows what the cut marks on printed sheets look like.
#pragma once

#include "common/drawing/printing.h"
#include "platform/classes/wnd.h"

class CCutMarksSample : public CWnd {
public:
    void Show(PrintRequest::CutMarks newMarks);

private:
    const MessageMap& GetMessageMap() const override;
    void OnPaint();
    PrintRequest::CutMarks marks = PrintRequest::CutMarks::corners;
};
