// Lower folders of the library call these through pointers, which nobody else sets, but for tests. It happens while the
// library is loaded, since documents are made on many threads.
#include "drawing/render/upward_calls.h"

#include "drawing/geometry/bounds.h"
#include "drawing/painting/pen_stroke.h"

[[maybe_unused]] static const bool areSet = [] {
    measureStroke = measureStrokeArea;
    makeDocumentFile = [](CDocUnknown& document) -> std::shared_ptr<IVnxDocumentFile> {
        return std::make_shared<CDocFileIO>(document);
    };
    pageRenderer = &libraryRenderer();
    makeView = makeViewOn;
    exportByExtension = exportPage;
    importMetafile = importAnyMetafile;
    return true;
}();
