// The parts of the gallery. Places are pixels at 96 dpi.
#pragma once

#include <memory>

#include "photo_browser/widgets/check_list.h"
#include "photo_browser/widgets/color_button.h"
#include "photo_browser/widgets/color_controls.h"
#include "photo_browser/widgets/ext_slider.h"
#include "photo_browser/widgets/favorites_view.h"
#include "photo_browser/widgets/flat_header_ctrl.h"
#include "photo_browser/widgets/focus_controls.h"
#include "photo_browser/widgets/history_combo.h"
#include "photo_browser/widgets/hyper_link.h"
#include "photo_browser/widgets/image_button.h"
#include "photo_browser/widgets/position_picker.h"
#include "photo_browser/widgets/resize_property_sheet.h"
#include "photo_browser/widgets/text_buttons.h"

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

class Lists {
public:
    Lists();
    void create(HWND parent, int x, int y);

private:
    CListCtrl list;
    CFlatHeaderCtrl header;
    std::vector<std::string> names;
    CFavoritesView favorites;
};

class Sheet {
public:
    void create(HWND parent, int x, int y);

private:
    std::vector<std::unique_ptr<CPropertyPage>> pages;
    CResizePropertySheet sheet;
};
