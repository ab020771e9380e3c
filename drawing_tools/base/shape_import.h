// The way of a tool's shapes into its document, as records. The caller brackets it with an UndoStep.
#pragma once

#include "common/drawing/document.h"
#include "common/drawing/files.h"

class ShapeImport {
public:
    explicit ShapeImport(IVnxDocument& document);
    ~ShapeImport();
    ShapeImport(const ShapeImport&) = delete;
    explicit operator bool() const { return into; }
    IVnxDocumentFile* file() const { return documentFile.get(); }
    CRecordTarget* target() const { return into; }

    // Onto the page, in front of the active layer; it becomes the selection.
    HRESULT add(int page, tagVNXTRANSPORTHEADER* record) const;
    HRESULT applyToSelection(tagVNXTRANSPORTHEADER* record) const;

private:
    IVnxDocument& document;
    const Holder<IVnxDocumentFile> documentFile;
    CRecordTarget* into = nullptr;
};
