/*
 * Implements a data object as a list of formats, each with its storage medium. SetData() appends
 * to the list, and GetData() and GetDataHere() search it from the front. When a drawing is stored,
 * two more entries follow that have no medium but a member function, which builds the file or its
 * descriptor from the stored drawing on request. The text that names the file is looked up at that
 * moment, so it may be set before or after the drawing. Stored mediums belong to the object until
 * it is emptied or destroyed.
 */
#include "drawing/files/drawing_data.h"

#include <algorithm>
#include <cstring>
#include <optional>

#include "drawing/files/native_file.h"
#include "drawing/services/format_enumerator.h"
#include "platform/base/exported.h"
#include "platform/base/memory_block.h"
#include "platform/base/text.h"
#include "platform/objects/classes.h"
#include "platform/objects/clipboard.h"

namespace {
// Includes the terminating zero.
constexpr size_t nameSize = 260;

struct FileGroupDescriptor { // for a single file
    uint32_t files = 1;
    uint32_t flags = 0x40; // only the size is valid
    uint8_t unused[64] = {};
    uint32_t size = 0;
    char name[nameSize] = {};
};
// Other programs read these bytes directly, so there must be no padding: 4 + 4 + 64 + 4 + 260 =
// 336.
static_assert(sizeof(FileGroupDescriptor) == 336);

// The receiver becomes the owner of the new block, since the medium names no other object for its
// release. If the allocation fails, the medium stays as it was.
HRESULT handOutBlock(const void* bytes, size_t size, STGMEDIUM& medium) {
    const HGLOBAL block = GlobalAlloc(GMEM_MOVEABLE, size);
    BlockLock<char> place(block);
    if (!place) return E_OUTOFMEMORY;
    std::memcpy(place.get(), bytes, size);
    medium = {};
    medium.tymed = TYMED_HGLOBAL;
    medium.hGlobal = block;
    return S_OK;
}

// The header of a memory block with a drawing.
struct StoredDrawing {
    // Points into the locked block, so it must not be used after the lock has ended.
    const char* bytes;
    uint32_t isSymbol = 0, size = 0;
};
// Needs only the bytes up to the end of the file size, 56 + 4 = 60. The size in the header may be
// smaller than the block, which can have spare bytes at its end, but a larger one would make
// readers run past the block and gives no drawing.
std::optional<StoredDrawing> drawingIn(const BlockLock<char>& block) {
    constexpr size_t least = offsetof(NativeHeader, fileSize) + sizeof NativeHeader::fileSize;
    if (!block || block.size() < least) return {};
    StoredDrawing drawing{block.get()};
    std::memcpy(&drawing.isSymbol, block.get() + offsetof(NativeHeader, isSymbol), sizeof drawing.isSymbol);
    std::memcpy(&drawing.size, block.get() + offsetof(NativeHeader, fileSize), sizeof drawing.size);
    return drawing.size <= block.size() ? std::optional(drawing) : std::nullopt;
}

// Makes a file name from any text. It must not contain folders.
std::string fileNameFrom(std::string_view text, std::string_view extension) {
    std::string name;
    // The cast keeps bytes from 0x80 on, as in UTF-8. As signed characters they would be negative
    // and be dropped as control characters.
    for (const char letter : text)
        if (uint8_t(letter) >= ' ' && letter != 0x7F && letter != '/' && letter != '\\') name += letter;
    // With ".kmf" this leaves 260 - 1 - 4 = 255 for the text, so the extension and the terminating
    // zero still fit into the descriptor.
    name = cutText(name, nameSize - 1 - extension.size());
    // An empty text and names such as ".." consist of nothing but dots and spaces. They are
    // replaced by a new GUID.
    const bool isName = name.find_first_not_of(". ") != name.npos;
    if (!isName) {
        GUID id;
        CoCreateGuid(&id);
        name = StringFromGUID(id);
    }
    return name + std::string(extension);
}

class CDrawingData final : public Component<IDataObject> {
public:
    HRESULT GetData(const FORMATETC* format, STGMEDIUM* medium) override;
    HRESULT GetDataHere(const FORMATETC* format, STGMEDIUM* medium) override;
    HRESULT QueryGetData(const FORMATETC* format) override { return format && find(*format) ? S_OK : S_FALSE; }
    HRESULT GetCanonicalFormatEtc(const FORMATETC*, FORMATETC*) override { return DATA_S_SAMEFORMATETC; }
    HRESULT SetData(const FORMATETC* format, STGMEDIUM* medium, bool release) override;
    HRESULT EnumFormatEtc(DWORD direction, IEnumFORMATETC** out) override;
    HRESULT DAdvise(const FORMATETC*, DWORD, IUnknown*, DWORD*) override { return E_FAIL; }
    HRESULT DUnadvise(DWORD) override { return E_FAIL; }
    HRESULT EnumDAdvise(IUnknown**) override { return E_FAIL; }

private:
    using Render = HRESULT (CDrawingData::*)(STGMEDIUM& medium);
    struct Entry {
        FORMATETC format;
        STGMEDIUM medium;
        Render render = nullptr; // set for formats that are created on request
    };
    ~CDrawingData() override { clear(); }
    // The list is already empty when the mediums are released, so a call that comes back to this
    // object meanwhile finds no half-released entry.
    void clear() {
        for (Entry& entry : std::exchange(entries, {}))
            ReleaseStgMedium(&entry.medium);
    }
    // The media types are bit masks, so one common bit is enough. The result points into the
    // vector and is valid only until the next SetData().
    const Entry* find(const FORMATETC& format) const {
        const auto found = std::ranges::find_if(entries, [&](const Entry& entry) {
            return entry.format.cfFormat == format.cfFormat && entry.format.tymed & format.tymed &&
                   entry.format.dwAspect == format.dwAspect;
        });
        return found == entries.end() ? nullptr : &*found;
    }
    // The block still belongs to its entry, so callers may lock it but must not free it.
    HGLOBAL blockOf(UINT format) const; // null: no such data
    HRESULT renderFile(STGMEDIUM& medium);
    HRESULT renderDescriptor(STGMEDIUM& medium);

    std::vector<Entry> entries;
};

HRESULT CDrawingData::SetData(const FORMATETC* format, STGMEDIUM* medium, bool release) {
    // The medium is stored without a copy, which is possible only if the caller gives up its
    // ownership.
    if (!release) return E_FAIL;
    // A call without a format or medium empties the object.
    if (!format || !medium) {
        clear();
        return S_OK;
    }
    return exported(
        [&] {
            const bool isDrawing = format->cfFormat == RegisterClipboardFormat(drawingClipboardFormat);
            // Makes room for the medium and both offers first. An allocation failure thus happens
            // before the medium is taken over, and the caller still owns it.
            entries.reserve(entries.size() + 3);
            entries.push_back({*format, *medium});
            if (!isDrawing) return S_OK;
            auto offer = [&](const char* name, Render render) {
                Entry made;
                made.format.cfFormat = WORD(RegisterClipboardFormat(name));
                made.render = render;
                entries.push_back(made);
            };
            offer("FileContents", &CDrawingData::renderFile);
            offer("FileGroupDescriptor", &CDrawingData::renderDescriptor);
            return S_OK;
        },
        E_OUTOFMEMORY);
}

HRESULT CDrawingData::GetData(const FORMATETC* format, STGMEDIUM* medium) {
    const Entry* entry = format && medium ? find(*format) : nullptr;
    if (!entry) return DV_E_FORMATETC;
    // Built anew for each request and owned by the receiver, unlike the stored mediums below.
    if (entry->render) return exported([&] { return (this->*entry->render)(*medium); }, E_OUTOFMEMORY);
    *medium = entry->medium;
    // ReleaseStgMedium() releases the stream or storage in addition to pUnkForRelease, so the
    // receiver needs a reference of its own.
    if (medium->tymed == TYMED_ISTREAM) medium->pstm->AddRef();
    if (medium->tymed == TYMED_ISTORAGE) medium->pstg->AddRef();
    medium->pUnkForRelease = this; // the data object keeps the ownership
    // This reference belongs to the medium. It keeps the object, and with it a shared memory
    // block, alive until the receiver releases the medium.
    AddRef();
    return S_OK;
}

HRESULT CDrawingData::GetDataHere(const FORMATETC* format, STGMEDIUM* medium) {
    const bool isWanted = format && medium && format->tymed & (TYMED_ISTREAM | TYMED_ISTORAGE);
    const Entry* entry = isWanted ? find(*format) : nullptr;
    // The caller must supply the stream or storage to be filled.
    if (!entry || !medium->handle) return DV_E_FORMATETC;
    if (entry->medium.tymed == TYMED_ISTORAGE) {
        medium->tymed = TYMED_ISTORAGE;
        return entry->medium.pstg->CopyTo(medium->pstg);
    }
    // The stored medium decides, not the format that was declared for it. Entries that are
    // rendered on request end here too.
    if (entry->medium.tymed != TYMED_ISTREAM) return DV_E_FORMATETC;
    medium->tymed = TYMED_ISTREAM;
    STATSTG status;
    // Only the size is needed. Without the flag the call would also allocate a name that had to be
    // freed.
    const HRESULT result = entry->medium.pstm->Stat(&status, STATFLAG_NONAME);
    return FAILED(result) ? result : entry->medium.pstm->CopyTo(medium->pstm, status.cbSize, nullptr, nullptr);
}

HRESULT CDrawingData::EnumFormatEtc(DWORD direction, IEnumFORMATETC** out) {
    if (!out) return E_INVALIDARG;
    *out = nullptr;
    if (direction != DATADIR_GET) return E_FAIL;
    return exported(
        [&] {
            std::vector<FORMATETC> formats;
            // Includes the formats rendered on request. A format that was set twice is listed
            // twice.
            for (const Entry& entry : entries)
                formats.push_back(entry.format);
            *out = new FormatEnumerator<IEnumFORMATETC, FORMATETC>(std::move(formats));
            return S_OK;
        },
        E_FAIL);
}

// Relies on the defaults of FORMATETC for the aspect and the media type, without which find()
// would not match.
HGLOBAL CDrawingData::blockOf(UINT format) const {
    FORMATETC wanted;
    wanted.cfFormat = WORD(format);
    const Entry* entry = find(wanted);
    return entry && entry->medium.tymed == TYMED_HGLOBAL ? entry->medium.hGlobal : nullptr;
}

// The size comes from the header: a drawing of 5000 bytes in a block of 5120 gives a file of 5000
// bytes.
HRESULT CDrawingData::renderFile(STGMEDIUM& medium) {
    const BlockLock<char> block(blockOf(RegisterClipboardFormat(drawingClipboardFormat)));
    const auto drawing = drawingIn(block);
    return drawing ? handOutBlock(drawing->bytes, drawing->size, medium) : DV_E_FORMATETC;
}

HRESULT CDrawingData::renderDescriptor(STGMEDIUM& medium) {
    const BlockLock<char> block(blockOf(RegisterClipboardFormat(drawingClipboardFormat))), text(blockOf(CF_TEXT));
    const auto drawing = drawingIn(block);
    if (!drawing) return DV_E_FORMATETC;
    // The text may lack a terminating zero, so the view ends with the block at the latest.
    const std::string_view letters = text ? std::string_view(text.get(), text.size()) : std::string_view();
    const std::string name = fileNameFrom(letters.substr(0, letters.find('\0')), drawing->isSymbol ? ".kms" : ".kmf");
    FileGroupDescriptor descriptor;
    descriptor.size = drawing->size;
    // copy() writes no terminating zero. The array is filled with zeros and its last byte is left
    // alone.
    name.copy(descriptor.name, nameSize - 1);
    return handOutBlock(&descriptor, sizeof descriptor, medium);
}
} // namespace

HRESULT KmfCreateDataObject(IDataObject** out) {
    if (!out) return E_INVALIDARG;
    *out = nullptr;
    return exported(
        [&] {
            *out = new CDrawingData;
            return S_OK;
        },
        E_OUTOFMEMORY);
}
