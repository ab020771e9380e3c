// The parts of the gallery. Positions are in pixels at 96 dpi.
#pragma once

#include <memory>

#include "interface/check_list.h"
#include "interface/color_button.h"
#include "interface/color_controls.h"
#include "interface/ext_slider.h"
#include "interface/favorites_view.h"
#include "interface/flat_header_ctrl.h"
#include "interface/focus_controls.h"
#include "interface/hyper_link.h"
#include "interface/image_button.h"
#include "interface/position_picker.h"
#include "interface/resize_property_sheet.h"
#include "interface/text_buttons.h"
#include "photo_browser/widgets/history_combo.h"

// Turns a position and a size at 96 dpi into a rectangle for the current scale. The page of
// previews places its controls with it as well.
RECT placeAt(int x, int y, int width, int height);

class Buttons {
public:
    void create(HWND parent, int x, int y);

private:
    CImageButton images[4];
    CColorButton colors[3];
    CTextButton text[2];
    CLabelButton label;
    CImageListButton withImage;
    CBrushButton check;
    CBannerStatic banner;
    CHyperLink link;
};

class Fields {
public:
    void create(HWND parent, int x, int y);

private:
    CNumberEdit numbers[3];
    // Each one marks the place of the slider with the same index, which attaches to it.
    CStatic places[3];
    CExtSlider sliders[3];
    CHistoryCombo history;
    CCheckList list;
};

class ColorParts {
public:
    void create(HWND parent, int x, int y);

private:
    CGradientBar gradients[2];
    CHexColorEdit hex;
    CPositionPicker pickers[3];
    CImageStatic picture;
};

// Must not be copied or moved: favorites holds functions that point back to this object.
class Lists {
public:
    Lists();
    void create(HWND parent, int x, int y);

private:
    CListCtrl list;
    CFlatHeaderCtrl header;
    // Stands before favorites, so that the names exist before the view that reads them and outlive
    // it.
    std::vector<std::string> names;
    CFavoritesView favorites;
};

class Sheet {
public:
    void create(HWND parent, int x, int y);

private:
    // Stands before sheet and is therefore destroyed after it, since the sheet refers to these
    // pages.
    std::vector<std::unique_ptr<CCheckPropertyPage>> pages;
    CResizePropertySheet sheet;
};
