// Pictures for the program's own windows, which are stored in a data file beside the program, and a control that shows
// one.
#pragma once

#include "imaging/core/owned_image.h"
#include "platform/classes/basic_controls.h"

HIMAGE LoadDataFilePicture(int number); // number: counts from 0. The caller owns the image; 0 if there is none

class CPictureStatic : public CStatic {
public:
    void SetImage(HIMAGE newImage); // takes ownership of the image, which is stretched to the size of the control

protected:
    const MessageMap& GetMessageMap() const override;

private:
    void OnPaint();

    OwnedImage image;
};
