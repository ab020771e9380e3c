// Data that are available in several formats, as used by the clipboard and drag and drop.
#pragma once

#include <span>
#include <string>
#include <vector>

#include "platform/objects/storage.h"

#pragma GCC visibility push(default)

enum ClipboardFormat : UINT {
    CF_TEXT = 1, // UTF-8 with a final zero byte
    CF_BITMAP = 2,
    CF_METAFILEPICT = 3, // a block with a METAFILEPICT
    CF_DIB = 8,          // a packed bitmap: header, colours and rows
    CF_UNICODETEXT = 13, // UTF-16 with a final zero
    CF_ENHMETAFILE = 14,
    CF_HDROP = 15 // a block with DROPFILES
};

enum : DWORD {
    TYMED_NULL = 0,
    TYMED_HGLOBAL = 1,
    TYMED_ISTREAM = 4,
    TYMED_ISTORAGE = 8,
    TYMED_GDI = 16,
    TYMED_MFPICT = 32,
    TYMED_ENHMF = 64
};
constexpr DWORD DVASPECT_CONTENT = 1;
enum : DWORD { DATADIR_GET = 1, DATADIR_SET = 2 };

constexpr HRESULT DV_E_FORMATETC = HRESULT(0x80040064);
constexpr HRESULT DV_E_TYMED = HRESULT(0x80040069);
constexpr HRESULT OLE_E_ADVISENOTSUPPORTED = HRESULT(0x80040003);
constexpr HRESULT DATA_S_SAMEFORMATETC = 0x00040130;

struct FORMATETC {
    WORD cfFormat = 0;
    void* ptd = nullptr; // unused: the data never depend on a device
    DWORD dwAspect = DVASPECT_CONTENT;
    LONG lindex = -1;
    DWORD tymed = TYMED_HGLOBAL;
};

struct STGMEDIUM {
    DWORD tymed = TYMED_NULL;
    union {
        void* handle = nullptr;
        HGLOBAL hGlobal;
        HBITMAP hBitmap;
        HGLOBAL hMetaFilePict;
        HENHMETAFILE hEnhMetaFile;
        IStream* pstm;
        IStorage* pstg;
    };
    IUnknown* pUnkForRelease = nullptr;
};

// If the medium has a release owner, only that is released, since the handle belongs to it. Clears the medium.
void ReleaseStgMedium(STGMEDIUM* medium);
// The receiver owns the copy. Streams and storages aren't copied, but get another reference.
HRESULT CopyStgMedium(const STGMEDIUM& source, STGMEDIUM* copy);

class IEnumFORMATETC : public IUnknown {
public:
    static constexpr IID iid = {0x103, 0, 0, {0xC0, 0, 0, 0, 0, 0, 0, 0x46}};
    virtual HRESULT Next(uint32_t count, FORMATETC* formats, uint32_t* fetched) = 0;
    virtual HRESULT Skip(uint32_t count) = 0;
    virtual HRESULT Reset() = 0;
    virtual HRESULT Clone(IEnumFORMATETC** copy) = 0;
};
HRESULT CreateFormatEnumerator(std::span<const FORMATETC> formats, IEnumFORMATETC** out);

class IDataObject : public IUnknown {
public:
    static constexpr IID iid = {0x10E, 0, 0, {0xC0, 0, 0, 0, 0, 0, 0, 0x46}};
    virtual HRESULT GetData(const FORMATETC* format, STGMEDIUM* medium) = 0;
    virtual HRESULT GetDataHere(const FORMATETC* format, STGMEDIUM* medium) = 0;
    virtual HRESULT QueryGetData(const FORMATETC* format) = 0; // S_OK only if the object has this format
    virtual HRESULT GetCanonicalFormatEtc(const FORMATETC* format, FORMATETC* out) = 0;
    virtual HRESULT SetData(const FORMATETC* format, STGMEDIUM* medium, bool release) = 0;
    virtual HRESULT EnumFormatEtc(DWORD direction, IEnumFORMATETC** out) = 0;
    virtual HRESULT DAdvise(const FORMATETC*, DWORD, IUnknown*, DWORD*) { return OLE_E_ADVISENOTSUPPORTED; }
    virtual HRESULT DUnadvise(DWORD) { return OLE_E_ADVISENOTSUPPORTED; }
    virtual HRESULT EnumDAdvise(IUnknown**) { return OLE_E_ADVISENOTSUPPORTED; }
};

// The header of a CF_HDROP block. The names begin at the offset pFiles; each has a final zero, and another zero ends
// the list.
struct DROPFILES {
    DWORD pFiles = 20;
    POINT pt;
    BOOL fNC = 0;
    BOOL fWide = 0; // whether the names are UTF-16
};
static_assert(sizeof(DROPFILES) == 20);
HGLOBAL CreateDropFiles(std::span<const std::string> paths); // null if there isn't enough memory
std::vector<std::string> GetDropFiles(HGLOBAL block);        // empty if the block is invalid

#pragma GCC visibility pop
