// All records of an import or of a saved file pass through this object. Sender and receiver have different ids for the
// same style, so it replaces the ids in each record, and sends styles that the receiver doesn't have yet.
#pragma once

#include <unordered_map>

#include "drawing/document/style.h"
#include "drawing/document/transport_record.h"
#include "platform/objects/component.h"

class CRecordTarget final : public Component<IVnxRecordSink> {
public:
    // The options are IVnxDocumentFile::TargetOptions.
    CRecordTarget(IVnxRecordSink* sink, IVnxStyleList* styleSource, uint32_t options);

    // Sends each style only once. Allowed if the styles of the source don't change meanwhile.
    void sendStylesOnce() { knowsSentStyles = true; }

    HRESULT PutRecord(tagVNXTRANSPORTHEADER* record, uint32_t flags, void* context) override;
    HRESULT BeginImport(void**, intptr_t) override { return E_NOTIMPL; } // the constructor has called it
    HRESULT EndImport(void*) override { return E_NOTIMPL; }
    HRESULT SetImportOption(void* context, int option, intptr_t value) override;
    HRESULT end(); // must be called before the last Release(); returns the first failure

    tagVNXTRANSPORTHEADER* currentRecord() const { return current; }
    IVnxRecordSink* sinkItself() const { return sink.get(); }
    void* sinkContext() const { return context; }

    static constexpr int firstOwnOption = 50, dropMap = 50, lastOwnOption = 60;

private:
    ~CRecordTarget() override { end(); }
    HRESULT mapStyles(tagVNXTRANSPORTHEADER& record, uint32_t flags);
    int32_t mapped(int32_t id, uint32_t flags);
    HRESULT fetch(int32_t id, uint32_t flags);
    HRESULT forward(tagVNXTRANSPORTHEADER& record, uint32_t flags);

    Holder<IVnxRecordSink> sink;
    const Holder<IVnxStyleList> styleSource;
    const bool fetches, renumbers;
    bool hasMap, knowsSentStyles = false;
    std::unordered_map<int32_t, int32_t> map; // maps ids of the sender to ids of the receiver
    int32_t nextStyle = 0;
    void* context = nullptr;
    HRESULT lost = S_OK; // set if an existing style couldn't be read
    tagVNXTRANSPORTHEADER* current = nullptr;
};
