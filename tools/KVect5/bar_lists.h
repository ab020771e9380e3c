// The lists in the window's bar: the drawing's pages, and its layers.
#pragma once

#include "common/drawing/document.h"
#include "common/drawing/views.h"
#include "interface/brush_combo_box.h"
#include "interface/image_list_toolbar.h"

class BarList : public CBrushComboBox {
public:
    void place(CImageListToolBar& bar, UINT command);
};

// What stands on the first entry is seen on all others.
class PageList : public BarList {
public:
    void show(IVnxDocument* document, IVnxView* view); // null: nothing
    int chosen() const { return GetCurSel(); }
};

// The one in front of all others comes first.
class LayerList : public BarList {
public:
    void show(IVnxDocument* document); // null: nothing
    int chosen() const { return GetCount() - 1 - GetCurSel(); }
};
