// Adds a tool's new shapes to its document, as records. The caller must create an UndoStep.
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

    // Adds the object in front of the active layer and selects it.
    HRESULT add(int page, tagVNXTRANSPORTHEADER* record) const;
    HRESULT applyToSelection(tagVNXTRANSPORTHEADER* record) const;

private:
    IVnxDocument& document;
    const Holder<IVnxDocumentFile> documentFile;
    CRecordTarget* into = nullptr;
};
