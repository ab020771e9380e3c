// The lists of pages and layers in the window's bar.
#pragma once

#include "common/drawing/document.h"
#include "common/drawing/views.h"
#include "interface/brush_combo_box.h"
#include "interface/image_list_toolbar.h"

class BarList : public CBrushComboBox {
public:
    void place(CImageListToolBar& bar, UINT command);
};

// The first entry is the master page, whose objects appear on all other pages.
class PageList : public BarList {
public:
    void show(IVnxDocument* document, IVnxView* view); // null: clears the list
    int chosen() const { return GetCurSel(); }
};

// The front layer comes first.
class LayerList : public BarList {
public:
    void show(IVnxDocument* document); // null: clears the list
    int chosen() const { return GetCount() - 1 - GetCurSel(); }
};
