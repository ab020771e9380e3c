#include "common/components/drawing_library.h"
#include "imaging/core/errors.h"
#include "imaging/drawings/vector_picture.h"

namespace {
constexpr int firstPage = 1;
constexpr int smallSide = 150; // below it the page is drawn more roughly

class DrawingDocument : public VectorPicture {
public:
    explicit DrawingDocument(Holder<IVnxDocument> document)
        : document(std::move(document)) {}
    ~DrawingDocument() override {
        const DrawingLibrary::Call call;
        document.reset();
    }

    bool draw(HDC dc, const RECT& place) const override {
        const DrawingLibrary::Call call;
        tagVNXDEVICERECORD device{{1, 1, 4, 0}};
        if (place.width() < smallSide && place.height() < smallSide) device = {{1, 1, 6, 0x20004}};
        RECT contents;
        return SUCCEEDED(document->GetPageBounds(firstPage, 0, nullptr, nullptr, &contents)) &&
               SUCCEEDED(document->DrawPage(dc, 0, &place, firstPage, &contents, nullptr, 0, &device, 0, 0, nullptr, 0,
                                            false));
    }

    bool copyAsMetafile(METAFILEPICT& out) const override {
        const DrawingLibrary::Call call;
        const tagVNXDEVICERECORD device{{1, 1, 4, 0}};
        RECT contents;
        return SUCCEEDED(document->GetPageBounds(firstPage, 0, nullptr, nullptr, &contents)) &&
               SUCCEEDED(document->GetPageMetafile(&out, firstPage, &contents, nullptr, 0, &device, 0, 0, 0, false));
    }

private:
    Holder<IVnxDocument> document;
};
} // namespace

std::shared_ptr<const VectorPicture> openDrawingDocument(const char* path) {
    const DrawingLibrary::Call call;
    if (!call) throw KxlError::unsupported;
    Holder<IUnknown> object;
    if (FAILED(call->CreateDocument(object.out(), nullptr, nullptr))) throw KxlError::unsupported;
    const auto file = Holder<IVnxDocumentFile>::query(object.get());
    auto document = Holder<IVnxDocument>::query(object.get());
    if (!file || !document) throw KxlError::unsupported;
    // Anything but S_OK is a file that can't be read, or an empty drawing.
    if (file->ImportFileIntoView(nullptr, path, nullptr, false, 0) != S_OK) throw KxlError::read;
    return std::make_shared<DrawingDocument>(std::move(document));
}
