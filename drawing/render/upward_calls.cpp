// Sets the pointers through which lower folders call this one. Only tests set them to other functions. This happens
// when the library is loaded, since documents are created on many threads afterwards.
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
