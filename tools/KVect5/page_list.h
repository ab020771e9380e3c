// The pages of a drawing in the window's bar. What stands on the first entry is seen on all others.
#pragma once

#include "common/drawing/document.h"
#include "common/drawing/views.h"
#include "interface/brush_combo_box.h"
#include "interface/image_list_toolbar.h"

class PageList : public CBrushComboBox {
public:
    void place(CImageListToolBar& bar);
    void show(IVnxDocument* document, IVnxView* view); // null: nothing
    int chosen() const { return GetCurSel(); }
};
