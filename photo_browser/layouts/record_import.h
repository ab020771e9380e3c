// Puts records into a drawing; all through the same one, since later records name what earlier ones brought.
#pragma once

#include "common/drawing/document.h"
#include "common/drawing/files.h"
#include "drawing/document/transport_record.h"

class RecordImport {
public:
    explicit RecordImport(IVnxDocument& document)
        : file(Holder<IVnxDocumentFile>::query(&document)) {
        if (file && FAILED(file->CreateImportTarget(&target))) target = nullptr;
    }
    ~RecordImport() {
        if (target) file->FreeTarget(target);
    }
    RecordImport(const RecordImport&) = delete;
    RecordImport& operator=(const RecordImport&) = delete;

    bool Put(tagVNXTRANSPORTHEADER* record, uint32_t flags = 0) const { // IVnxRecordSink::PutFlags
        return target && file->PutRecord(record, flags, target) == S_OK;
    }

private:
    const Holder<IVnxDocumentFile> file;
    CRecordTarget* target = nullptr;
};
