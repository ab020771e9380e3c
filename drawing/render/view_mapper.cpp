/*
 * Looks for the view by its address in the document's list before casting, so a pointer from
 * elsewhere is never dereferenced and yields null.
 */
#include "drawing/render/view_mapper.h"

#include "drawing/document/document_data.h"
#include "drawing/render/view.h"
#include "drawing/services/open_documents.h"

CMapper* KmfGetCMapperFromView(IUnknown* document, IVnxView* view) {
    const CKWDoc* data = document && view ? KmfGetKWDocFromIUnknownNR(document) : nullptr;
    CMapper* found = nullptr;
    if (!data) return found;
    data->views()->forEach([&](IVnxView& each) {
        const auto* own = &each == view ? dynamic_cast<const CPaint*>(&each) : nullptr;
        if (own) found = own->GetCMapper();
    });
    return found;
}
