// Around everything that changes a document or its selection.
#pragma once

#include "v3_engine/document/document_data.h"

// While it lives nobody else reads the document: its listeners are told before and after. They nest, and the outermost
// one says what has to be painted again.
class CV3Change {
public:
    explicit CV3Change(CV3DocData& document) // everything
        : CV3Change(document, nullptr, {}) {}
    // An empty area: nothing, as for a change of the selection.
    CV3Change(CV3DocData& document, std::shared_ptr<CV3PageNode> page, const CV3Bounds& area)
        : area(area)
        , document(document)
        , page(std::move(page)) {
        document.BeginChange();
    }
    ~CV3Change() { document.EndChange(page.get(), area); }
    CV3Change(const CV3Change&) = delete;

    CV3Bounds area; // grows with what the change covers

protected:
    CV3DocData& document;

private:
    const std::shared_ptr<CV3PageNode> page;
};

// A change that can be taken back. Those inside of it are parts of the same step.
class CV3UndoStep : public CV3Change {
public:
    template <typename... What>
    explicit CV3UndoStep(CV3DocData& document, What&&... what)
        : CV3Change(document, std::forward<What>(what)...) {
        document.BeginUndoStep();
    }
    ~CV3UndoStep() { document.EndUndoStep(); }
};
