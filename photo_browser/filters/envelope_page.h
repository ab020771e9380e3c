// Cuts pictures into a shape: a heart, a star, an oval. The shapes are masks in the program's folder Envelopes.
#pragma once

#include "imaging/core/owned_image.h"
#include "photo_browser/filters/picture_filter_page.h"
#include "photo_browser/previews/preview_list.h"

class CEnvelopePage : public CPictureFilterPage {
public:
    CEnvelopePage();
    bool OnInitDialog() override;
    void ResetDefaults() override; // resets position and edge, keeps the shape

private:
    const MessageMap& GetMessageMap() const override;
    Change MakeChange() override;
    void OnValueChanged(int control) override;
    void OnShapeChosen();
    void listShapes();
    void loadShape();
    void limitMoves();

    CPreviewList list;
    std::vector<std::string> names;          // file names of the masks, in the order of the list
    std::shared_ptr<const OwnedImage> shape; // the chosen mask, already turned; null if there is none
    int chosen = -1;
};
