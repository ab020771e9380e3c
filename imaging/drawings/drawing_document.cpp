/*
 * Opens a drawing file with the drawing library and offers it as a VectorPicture that can be drawn
 * or copied as a metafile. openDrawingDocument() imports the file into a new document, which the
 * returned picture then owns. Every use of the document, including its release, happens while a
 * DrawingLibrary::Call exists.
 */
#include "common/components/drawing_library.h"
#include "common/components/file_pages.h"
#include "common/drawing/document.h"
#include "common/drawing/files.h"
#include "common/drawing/objects.h"
#include "imaging/core/errors.h"
#include "imaging/drawings/vector_picture.h"

namespace {
constexpr int smallSide = 150; // in smaller previews, lines would have too coarse edges

class DrawingDocument : public VectorPicture {
public:
    explicit DrawingDocument(Holder<IVnxDocument> document)
        : document(std::move(document)) {}
    ~DrawingDocument() override {
        // The document is released explicitly while `call` exists. Left to the destructor of the
        // member, the release would come only after `call` has ended.
        const DrawingLibrary::Call call;
        document.reset();
    }

    bool draw(HDC dc, const RECT& place) const override {
        const DrawingLibrary::Call call;
        DrawRequest request;
        // Both sides must be below the limit: 100 x 140 is drawn smoothly, 100 x 150 isn't.
        const bool isSmall = place.width() < smallSide && place.height() < smallSide;
        if (isSmall) request.device.quality = DrawDevice::smooth;
        // hasContents() also fills in the area to draw, so it has to run before DrawPage().
        return hasContents(request) && SUCCEEDED(document->DrawPage(dc, place, request));
    }

    bool copyAsMetafile(METAFILEPICT& out) const override {
        const DrawingLibrary::Call call;
        DrawRequest request;
        return hasContents(request) && SUCCEEDED(document->GetPageMetafile(&out, request));
    }

private:
    // Requests the area of all visible objects on the page.
    bool hasContents(DrawRequest& request) const {
        request.device.output = DrawDevice::onPage;
        // The bounds go straight into request.source. If they can't be determined, nothing is
        // drawn or copied.
        return SUCCEEDED(document->GetPageBounds(request.page, notOnHiddenLayers, nullptr, nullptr, &request.source));
    }

    Holder<IVnxDocument> document;
};
} // namespace

std::shared_ptr<const VectorPicture> openDrawingDocument(const char* path) {
    const FilePages pages(path, {}, FilePages::firstPage);
    // Files that can't be read are reported before the drawing library is needed, so this error
    // doesn't depend on the library.
    if (pages.failure()) throw KxlError::read;
    const DrawingLibrary::Call call;
    if (!call) throw KxlError::unsupported;
    Holder<IUnknown> object;
    if (FAILED(call->CreateDocument(object.out(), nullptr, nullptr))) throw KxlError::unsupported;
    // Both interfaces belong to the same object: this one imports the file, the other draws the
    // result.
    const auto file = Holder<IVnxDocumentFile>::query(object.get());
    auto document = Holder<IVnxDocument>::query(object.get());
    if (!file || !document) throw KxlError::unsupported;
    // Any other result means that the file can't be read, or that the drawing is empty.
    if (file->ImportFileIntoView(nullptr, path, nullptr, false) != S_OK) throw KxlError::read;
    return std::make_shared<DrawingDocument>(std::move(document));
}
