// Shows the preview of a file within a black frame, as large as it is.
#pragma once

#include "platform/classes/basic_controls.h"

class CPreviewStatic : public CStatic {
public:
    ~CPreviewStatic() override;
    void SetImage(HIMAGE newImage);    // its own from then on; 0 = none
    void SetArea(const RECT& newArea); // within its parent; larger pictures are reduced

private:
    const MessageMap& GetMessageMap() const override;
    void OnPaint();
    void fit();

    HIMAGE original = 0, image = 0; // the second as it is shown
    RECT area;
};
