// Pictures cut into a shape: a heart, a star, an oval. Shapes are masks in the program's folder Envelopes.
#pragma once

#include "imaging/core/owned_image.h"
#include "photo_browser/filters/picture_filter_page.h"
#include "photo_browser/previews/preview_list.h"

class CEnvelopePage : public CPictureFilterPage {
public:
    CEnvelopePage();
    bool OnInitDialog() override;
    void ResetDefaults() override; // of the place and the edge; the shape stays

private:
    const MessageMap& GetMessageMap() const override;
    Change MakeChange() override;
    void OnValueChanged(int control) override;
    void OnShapeChosen();
    void listShapes();
    void loadShape();
    void limitMoves();

    CPreviewList list;
    std::vector<std::string> names;          // of the masks, as they stand in the list
    std::shared_ptr<const OwnedImage> shape; // turned as chosen; null: there is none
    int chosen = -1;
};
