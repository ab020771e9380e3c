// Shows a picture in the centre, in its own size for 96 dpi. The caller keeps the ownership of the picture.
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
