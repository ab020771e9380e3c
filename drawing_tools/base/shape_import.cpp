/*
 * Holds one import target of the document's file for as long as a ShapeImport lives, and puts
 * records into it. If the document offers no file interface or target, `into` stays null. The
 * object then converts to false, and both methods return E_UNEXPECTED.
 */
#include "drawing_tools/base/shape_import.h"

#include "common/drawing/layers.h"
#include "drawing/document/record_block.h"

ShapeImport::ShapeImport(IVnxDocument& document)
    : document(document)
    , documentFile(Holder<IVnxDocumentFile>::query(&document)) {
    if (documentFile && FAILED(documentFile->CreateImportTarget(&into))) into = nullptr;
}
ShapeImport::~ShapeImport() {
    if (into) documentFile->FreeTarget(into);
}

HRESULT ShapeImport::add(int page, tagVNXTRANSPORTHEADER* record) const {
    Holder<IVnxVirtualLayers> layers;
    int32_t place[] = {page, 0};
    if (!into) return E_UNEXPECTED;
    if (const HRESULT result = document.GetVirtualLayers(layers.out()); FAILED(result)) return result;
    layers->GetActiveLayer(&place[1]);
    constexpr uint32_t size = sizeof(tagVNXTRANSPORTHEADER) + sizeof place;
    RecordBlock position(size);
    RecordWriter(position.data(), recordPosition, size).put(sizeof(tagVNXTRANSPORTHEADER), place);
    // The page and layer go in as a record of their own ahead of the shape, which isn't inserted
    // if this one fails.
    const HRESULT result = documentFile->PutRecord(position.header(), 0, into);
    if (FAILED(result)) return result;
    return documentFile->PutRecord(record, IVnxRecordSink::selectInserted | IVnxRecordSink::deselectFirst, into);
}

HRESULT ShapeImport::applyToSelection(tagVNXTRANSPORTHEADER* record) const {
    return into ? documentFile->PutRecord(record, IVnxRecordSink::toSelection, into) : E_UNEXPECTED;
}
