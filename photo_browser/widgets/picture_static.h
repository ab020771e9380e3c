// Pictures of the program's own windows, which lie in a file beside the program, and a control that shows one.
#pragma once

#include "imaging/core/owned_image.h"
#include "platform/classes/basic_controls.h"

HIMAGE LoadDataFilePicture(int number); // from 0; the caller's own. 0: there is none

class CPictureStatic : public CStatic {
public:
    void SetImage(HIMAGE newImage); // becomes the control's own; it fills the whole control

protected:
    const MessageMap& GetMessageMap() const override;

private:
    void OnPaint();

    OwnedImage image;
};
