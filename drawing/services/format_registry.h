// The file formats of drawings. A format is an object with the properties of the format and the class of the filter
// that reads or writes it. The library registers its own formats in tables, like its classes:
//     static const LibraryFormats formats{makeNativeFormat, ...};
#pragma once

#include <initializer_list>

#include "drawing/services/source_ref.h"

#pragma GCC visibility push(default)

struct tagVnxFormatDescriptor { // a kind of data for pasting
    uint32_t clipboardFormat = 0;
    uint32_t medium = 0; // TYMED_...
    uint32_t aspect = 0;
    uint32_t reserved[4] = {};
};
static_assert(sizeof(tagVnxFormatDescriptor) == 28);

class IVnxFormat : public IUnknown {
public:
    static constexpr IID iid = {0x1F6B0C7E, 0x4D21, 0x4C0B, {0x8E, 0x57, 0x3A, 0x90, 0xD4, 0x6B, 0x12, 0xC5}};
    enum Flags : uint32_t {
        opens = 1,
        imports = 4,
        readsData = 8, // from streams and data objects
        saves = 0x100,
        listed = 0x400,
        writesData = 0x800,
        probesPathToo = 0x40000000, // also probe the file if the stream wasn't recognised
        usesStreams = 0x80000000,   // else the filter opens the file itself
    };
    virtual uint32_t GetCategory() = 0; // bits 0 to 3
    virtual uint32_t GetFlags() = 0;
    virtual const char* GetVersionTag() = 0; // "KMF40" marks the library's own format
    // Null if there is no text with this index. Extensions include the dot and are separated by ";".
    virtual const char* GetExtensions(uint32_t subIndex) = 0;
    virtual const char* GetFilterText(uint32_t subIndex) = 0;
    virtual int Probe(const CSourceRef* source) = 0; // 0: the source has this format
    virtual HRESULT GetFilterClsid(CLSID* id) = 0;
    // `formats` null: returns the number.
    virtual uint32_t GetImportDataObjectFormats(tagVnxFormatDescriptor* formats, uint32_t room) = 0;
    virtual int CheckOption(intptr_t option) = 0; // 0: accepted
};

class IVnxEnumFilterClsid : public IUnknown {
public:
    static constexpr IID iid = {0x0099CBF5, 0x343F, 0x11D3, {0x95, 0x38, 0x00, 0x4F, 0x4E, 0x01, 0xA5, 0x2F}};
    virtual HRESULT Next(uint32_t count, CLSID* ids, uint32_t* fetched) = 0; // S_FALSE: there are none left
    virtual HRESULT Skip(uint32_t count) = 0; // S_FALSE, without moving, if this would reach the end
    virtual HRESULT Reset() = 0;
    virtual HRESULT Clone(IVnxEnumFilterClsid** copy) = 0;
};
class IVnxEnumFormat : public IUnknown {
public:
    static constexpr IID iid = {0x0099CBF6, 0x343F, 0x11D3, {0x95, 0x38, 0x00, 0x4F, 0x4E, 0x01, 0xA5, 0x2F}};
    // The caller owns the references.
    virtual HRESULT Next(uint32_t count, IVnxFormat** formats, uint32_t* fetched) = 0;
    virtual HRESULT Skip(uint32_t count) = 0;
    virtual HRESULT Reset() = 0;
    virtual HRESULT Clone(IVnxEnumFormat** copy) = 0;
};

extern "C" uint32_t ieGetImportDataObjectFormatArray(tagVnxFormatDescriptor* formats, uint32_t room);

#pragma GCC visibility pop

// Returns the text for file dialogs, made from the name and from extensions like ".kmf;.kcl".
std::string typeInDialogs(const std::string& name, const std::string& extensions);

using MakeFormat = Holder<IVnxFormat> (*)(); // returns an empty holder if the filter isn't installed
class LibraryFormats {
public:
    LibraryFormats(std::initializer_list<MakeFormat> formats);
    static HRESULT registerAll();
};

// Library's main thread only. Formats are sorted by their score, the best one first; of equal ones the latest is the
// first.
HRESULT ieRegisterFormat(IVnxFormat* format, void** handle);
void ieReleaseAllFormats();

// For formats in one of the categories that have all of the flags. If `text` is null, only the size is returned.
HRESULT ieGetExtensionList(uint32_t subIndex, uint32_t categories, uint32_t flags, char* text, uint32_t* size);
HRESULT ieGetFilterList(uint32_t subIndex, uint32_t categories, uint32_t flags, char* text, uint32_t* size);
HRESULT ieGetNativeFormatClsid(CLSID* id);
enum FormatEnumeration {
    allFormats,
    everyFormat,
    importers,
    listedFormats,
    dataReaders,
    dataWriters,
    openers,
    savers,
    nativeFormats
};
HRESULT ieEnumFormats(int type, const CSourceRef* source, IVnxEnumFilterClsid** ids, IVnxEnumFormat** formats);

// Return the filter's class and its source, which may be null. S_FALSE: there is no such format.
HRESULT ieFindOpenFilterForFile(const char* path, CLSID* id, CSourceRef* source);
HRESULT ieFindImportFilterForFile(const char* path, CLSID* id, CSourceRef* source);
HRESULT ieFindFilterForStream(IUnknown* from, CLSID* id, CSourceRef* source, intptr_t option);
HRESULT ieFindFilterByExtension(const char* path, CLSID* id, CSourceRef* source); // for writing a new file
