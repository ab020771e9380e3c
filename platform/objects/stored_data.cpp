/*
 * Keeps a list of formats with their media and hands them out on request. SetData() takes over or
 * copies a medium, and GetData() lends it with a reference to this object, while GetDataHere()
 * copies the content into a stream or storage of the caller. All lookups go through find().
 */
#include "platform/objects/stored_data.h"

StoredData::~StoredData() {
    for (Entry& entry : entries)
        ReleaseStgMedium(&entry.medium);
}

// The tymed of a request is a set of bits, so one common bit is enough: a request for
// TYMED_ISTREAM | TYMED_ISTORAGE finds either.
StoredData::Entry* StoredData::find(const FORMATETC& format) {
    for (Entry& entry : entries)
        if (entry.format.cfFormat == format.cfFormat && entry.format.tymed & format.tymed) return &entry;
    return nullptr;
}

HRESULT StoredData::SetData(const FORMATETC* format, STGMEDIUM* medium, bool release) {
    if (!format || !medium) return E_INVALIDARG;
    Entry entry{*format, *medium};
    entry.format.tymed = medium->tymed;
    // Copies before the old entry is removed, so that a failure leaves the earlier data in place.
    if (!release)
        if (HRESULT result = CopyStgMedium(*medium, &entry.medium); FAILED(result)) return result;
    // Compares only cfFormat, so there is at most one entry for each, whatever its medium.
    std::erase_if(entries, [&](Entry& old) {
        if (old.format.cfFormat != format->cfFormat) return false;
        ReleaseStgMedium(&old.medium);
        return true;
    });
    entries.push_back(entry);
    return S_OK;
}

HRESULT StoredData::GetData(const FORMATETC* format, STGMEDIUM* medium) {
    if (!format || !medium) return E_INVALIDARG;
    Entry* entry = find(*format);
    if (!entry) return DV_E_FORMATETC;
    *medium = entry->medium;
    if (medium->tymed == TYMED_ISTREAM) medium->pstm->AddRef();
    if (medium->tymed == TYMED_ISTORAGE) medium->pstg->AddRef();
    // ReleaseStgMedium() will release this object instead of freeing the data; the AddRef() below
    // is for that.
    medium->pUnkForRelease = this;
    AddRef();
    return S_OK;
}

HRESULT StoredData::GetDataHere(const FORMATETC* format, STGMEDIUM* medium) {
    const DWORD wanted = format && medium ? format->tymed & (TYMED_ISTREAM | TYMED_ISTORAGE) : 0;
    const Entry* entry = wanted ? find(*format) : nullptr;
    // The caller's medium must already exist and have the same type as the stored one.
    if (!entry || !medium->handle || entry->medium.tymed != medium->tymed) return DV_E_FORMATETC;
    if (medium->tymed == TYMED_ISTORAGE) return entry->medium.pstg->CopyTo(medium->pstg);
    return entry->medium.pstm->CopyTo(medium->pstm, UINT64_MAX, nullptr, nullptr);
}

HRESULT StoredData::QueryGetData(const FORMATETC* format) { return format && find(*format) ? S_OK : S_FALSE; }

HRESULT StoredData::EnumFormatEtc(DWORD direction, IEnumFORMATETC** out) {
    if (direction != DATADIR_GET) return E_NOTIMPL;
    std::vector<FORMATETC> formats;
    for (const Entry& entry : entries)
        formats.push_back(entry.format);
    return CreateFormatEnumerator(formats, out);
}
