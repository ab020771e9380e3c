/*
 * Recolours the selection by packing the request into a record and putting that record back into
 * the document with the selection as its destination. The import target made for this is freed at
 * the end. The views are told to leave the database before the change and to enter it again
 * afterwards.
 */
#include "drawing/files/apply_color.h"

#include "common/drawing/document.h"
#include "common/drawing/files.h"
#include "common/drawing/selection.h"
#include "common/drawing/views.h"
#include "drawing/document/object_data.h"
#include "drawing/document/object_records.h"
#include "drawing/document/undo.h"
#include "drawing/files/record_target.h"
#include "drawing/objects/style_transport.h"
#include "platform/base/exported.h"

HRESULT KmfApplyColor(IUnknown* component, const tagCOLORDATALITE* color, uint32_t flags) {
    const auto document = Holder<IVnxDocument>::query(component);
    const auto views = Holder<IVnxDocumentViews>::query(component);
    const auto file = Holder<IVnxDocumentFile>::query(component);
    if (!document || !views || !file) return E_INVALIDARG;
    Holder<IVnxSelection> selection;
    if (const HRESULT result = document->GetSelection(selection.out()); FAILED(result)) return result;
    const tagSELECTIONINFO* info = nullptr;
    if (selection->GetInfo(&info) != S_OK) return S_OK;
    // Copied now because the objects' bounds may change. The new bounds are added later, so the
    // update covers both places.
    RECT area = info->visualBounds;
    const int page = info->page;

    CRecordTarget* target = nullptr;
    if (const HRESULT result = file->CreateImportTarget(&target); FAILED(result)) return result;
    if (!color) flags |= ApplyColorBody::noColor;
    // Without a buffer this only measures. The second call writes.
    const uint32_t size = stylePackApplyColor(nullptr, 0, flags, color);
    RecordBlock record(size);
    stylePackApplyColor(record.data(), size, flags, color);
    views->SendCommand(nullptr, IVnxView::leaveDatabase, nullptr);
    HRESULT result = S_OK;
    {
        const UndoStep step(component, nullptr);
        // A failure is kept, not returned here, because the views and the target still need their
        // closing calls.
        result = file->PutRecord(record.header(), IVnxRecordSink::toSelection, target);
    }
    views->SendCommand(nullptr, IVnxView::enterDatabase, nullptr);
    file->FreeTarget(target);
    if (selection->GetInfo(&info) == S_OK) addRect(area, info->visualBounds);
    views->UpdatePage(page, &area);
    return result;
}
