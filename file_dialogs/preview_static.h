// Shows a preview in its own size, with a black frame.
#pragma once

#include "platform/classes/basic_controls.h"

class CPreviewStatic : public CStatic {
public:
    ~CPreviewStatic() override;
    void SetImage(HIMAGE newImage);    // takes the ownership; 0 = none
    void SetArea(const RECT& newArea); // relative to the parent; larger previews are reduced to fit

private:
    const MessageMap& GetMessageMap() const override;
    void OnPaint();
    void fit();

    HIMAGE original = 0, image = 0; // as set, and reduced to fit
    RECT area;
};
