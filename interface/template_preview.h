// Shows a picture at its own size, which is meant for 96 dpi, in its middle. The picture stays its owner's.
#pragma once

#include "platform/classes/wnd.h"

class CTemplatePreview : public CWnd {
public:
    void SetImage(HIMAGE picture);
    const MessageMap& GetMessageMap() const override;

private:
    void OnPaint();
    HIMAGE image = 0;
};
