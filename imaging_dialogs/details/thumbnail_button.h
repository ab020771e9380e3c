// Shows a picture in a dialog, fitted to the size of the button. Empty without a picture.
#pragma once

#include "imaging/core/owned_image.h"
#include "interface/zoomed_bitmap.h"
#include "platform/classes/basic_controls.h"

class CThumbnailButton : public CButton { // needs the style BS_OWNERDRAW
public:
    void SetImage(OwnedImage image);
    HIMAGE GetImage() const { return image.get(); } // the button keeps the ownership

protected:
    const MessageMap& GetMessageMap() const override;

private:
    void OnDrawItem(const DRAWITEMSTRUCT& item);

    OwnedImage image;
    ZoomedPart drawn;
};
