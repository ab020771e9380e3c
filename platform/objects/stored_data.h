// A data object that stores its data: for the content of the clipboard, and for copies that must exist longer than
// their source.
#pragma once

#include <vector>

#include "platform/objects/component.h"
#include "platform/objects/data_object.h"

#pragma GCC visibility push(default)

class StoredData : public Component<IDataObject> {
public:
    ~StoredData() override;
    // Replaces earlier data of the same format. On success it owns the medium.
    HRESULT SetData(const FORMATETC* format, STGMEDIUM* medium, bool release) override;
    HRESULT GetData(const FORMATETC* format, STGMEDIUM* medium) override;     // the object keeps the ownership
    HRESULT GetDataHere(const FORMATETC* format, STGMEDIUM* medium) override; // for streams and storages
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
