// The place of a picture in a dialog: as large as it fits, and nothing without one.
#pragma once

#include "imaging/core/owned_image.h"
#include "interface/zoomed_bitmap.h"
#include "platform/classes/basic_controls.h"

class CThumbnailButton : public CButton { // with BS_OWNERDRAW
public:
    void SetImage(OwnedImage image);
    HIMAGE GetImage() const { return image.get(); } // stays the button's

protected:
    const MessageMap& GetMessageMap() const override;

private:
    void OnDrawItem(const DRAWITEMSTRUCT& item);

    OwnedImage image;
    ZoomedPart drawn;
};
