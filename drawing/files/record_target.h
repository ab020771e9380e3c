// Through which all records of one import or one saved file pass. Styles have other ids on either side, so it numbers
// them anew in each record that names one, and fetches those that the other side lacks.
#pragma once

#include <unordered_map>

#include "drawing/document/style.h"
#include "drawing/document/transport_record.h"
#include "platform/objects/component.h"

class CRecordTarget final : public Component<IVnxRecordSink> {
public:
    // The options are IVnxDocumentFile::TargetOptions.
    CRecordTarget(IVnxRecordSink* sink, IVnxStyleList* styleSource, uint32_t options);

    // Every style is sent once, as long as the source's styles stay what they are.
    void sendStylesOnce() { knowsSentStyles = true; }

    HRESULT PutRecord(tagVNXTRANSPORTHEADER* record, uint32_t flags, void* context) override;
    HRESULT BeginImport(void**, intptr_t) override { return E_NOTIMPL; } // it began with this object
    HRESULT EndImport(void*) override { return E_NOTIMPL; }
    HRESULT SetImportOption(void* context, int option, intptr_t value) override;
    HRESULT end(); // before the last reference goes; the first failure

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
    std::unordered_map<int32_t, int32_t> map; // from the sender's ids to the receiver's
    int32_t nextStyle = 0;
    void* context = nullptr;
    HRESULT lost = S_OK; // why a style that is there couldn't be read
    tagVNXTRANSPORTHEADER* current = nullptr;
};
