// Sets the function pointers by which v3_engine/document calls folders above it. This happens while the library is
// loaded; afterwards they don't change.
#include "v3_engine/document/document_file.h"
#include "v3_engine/editing/selection_summary.h"
#include "v3_engine/editing/status_texts.h"
#include "v3_engine/painting/page_painter.h"

[[maybe_unused]] static const bool areSet = [] {
    makePreview = paintPreview;
    showSelectionText = [](const CV3DocData& document) {
        document.ShowStatus(V3StatusPane::selection, describeSelection(document.selection));
    };
    return true;
}();
