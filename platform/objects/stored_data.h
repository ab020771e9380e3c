// A data object that keeps what it is given: the clipboard's own content, and copies that outlive their source.
#pragma once

#include <vector>

#include "platform/objects/component.h"
#include "platform/objects/data_object.h"

#pragma GCC visibility push(default)

class StoredData : public Component<IDataObject> {
public:
    ~StoredData() override;
    // Later data of a format replace earlier ones. Takes the medium over on success.
    HRESULT SetData(const FORMATETC* format, STGMEDIUM* medium, bool release) override;
    HRESULT GetData(const FORMATETC* format, STGMEDIUM* medium) override;     // stays the object's
    HRESULT GetDataHere(const FORMATETC* format, STGMEDIUM* medium) override; // streams and storages
    HRESULT QueryGetData(const FORMATETC* format) override;
    HRESULT GetCanonicalFormatEtc(const FORMATETC*, FORMATETC*) override { return DATA_S_SAMEFORMATETC; }
    HRESULT EnumFormatEtc(DWORD direction, IEnumFORMATETC** out) override;
    bool isEmpty() const { return entries.empty(); }

private:
    struct Entry {
        FORMATETC format;
        STGMEDIUM medium;
    };
    Entry* find(const FORMATETC& format);
    std::vector<Entry> entries;
};

#pragma GCC visibility pop
