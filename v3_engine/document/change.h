// Scopes for all changes of a document or its selection.
#pragma once

#include "v3_engine/document/document_data.h"

// Notifies the listeners in its constructor and destructor. In between, no other thread may read the document. Changes
// can be nested; then only the outermost one notifies them, with its area to be repainted.
class CV3Change {
public:
    explicit CV3Change(CV3DocData& document) // repaints everything
        : CV3Change(document, nullptr, {}) {}
    // Repaints `area` on this page; an empty one repaints nothing, as for a change of the selection.
    CV3Change(CV3DocData& document, std::shared_ptr<CV3PageNode> page, const CV3Bounds& area)
        : area(area)
        , document(document)
        , page(std::move(page)) {
        document.BeginChange();
    }
    ~CV3Change() { document.EndChange(page.get(), area); }
    CV3Change(const CV3Change&) = delete;

    CV3Bounds area; // extend it if the change covers more

protected:
    CV3DocData& document;

private:
    const std::shared_ptr<CV3PageNode> page;
};

// A change that can be undone. Steps that are nested in it become part of it.
class CV3UndoStep : public CV3Change {
public:
    template <typename... What>
    explicit CV3UndoStep(CV3DocData& document, What&&... what)
        : CV3Change(document, std::forward<What>(what)...) {
        document.BeginUndoStep();
    }
    ~CV3UndoStep() { document.EndUndoStep(); }
};
