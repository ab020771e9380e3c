// The parts of a document that undo records use. Each may be null.
#pragma once

#include "common/drawing/document.h"
#include "common/drawing/selection.h"
#include "common/drawing/views.h"
#include "drawing/document/style.h"

struct UndoAccess {
    explicit UndoAccess(IUnknown* component)
        : document(Holder<IVnxDocument>::query(component))
        , views(Holder<IVnxDocumentViews>::query(component)) {
        if (!document) return;
        document->GetSelection(selection.out());
        document->GetStyleTable(styles.out());
    }
    Holder<IVnxDocument> document;
    Holder<IVnxDocumentViews> views;
    Holder<IVnxSelection> selection;
    Holder<IVnxStyleList> styles;
};
