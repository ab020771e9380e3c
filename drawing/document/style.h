// The looks of shapes: fills, pens, shadows and the like. Objects share them through the document's style table.
#pragma once

#include "platform/objects/unknown.h"

struct LOGFONT;
struct StyleReference;
struct tagVNXTRANSPORTHEADER;

#pragma GCC visibility push(default)

class IVnxStyle : public IUnknown {
public:
    static constexpr IID iid = {0x7C0FE421, 0x1733, 0x11D2, {0x9F, 0xD6, 0x00, 0x00, 0x44, 0x05, 0x0E, 0x60}};
    virtual HRESULT GetClassID(CLSID* id) = 0;
    virtual HRESULT GetValue(const void** value) = 0; // its data (fill, pen ...), valid as long as the style exists
    virtual HRESULT GetFlag(uint32_t* flag) = 0;      // not 0: the document keeps the style even if unused
    virtual HRESULT GetLogFont(LOGFONT*) { return S_FALSE; } // fonts only, at screen size
    // Bitmaps only: the whole picture; free it with KBLDeleteImage().
    virtual HRESULT GetImage(HIMAGE*) { return S_FALSE; }
    virtual uint32_t GetReferences(const StyleReference** first) = 0; // to other styles; returns their number
    // Only allowed before the style is added to a table: drawing threads read it without a lock.
    virtual HRESULT WriteData(const tagVNXTRANSPORTHEADER* record) = 0;
    virtual HRESULT GetDataSize(uint32_t* size) = 0;
    virtual HRESULT ReadData(uint32_t size, void* record) = 0;
};

// The styles of a document by their ids. A style is deleted when its last use is released. All functions may be called
// on any thread.
class IVnxStyleList : public IUnknown {
public:
    static constexpr IID iid = {0x7C0FE420, 0x1733, 0x11D2, {0x9F, 0xD6, 0x00, 0x00, 0x44, 0x05, 0x0E, 0x60}};
    static constexpr int32_t noStyle = -1;
    static constexpr int32_t builtInCount = 25; // ids 0 to 24 exist in every document; their uses aren't counted

    // Returns an empty style; load it, then add it.
    virtual HRESULT CreateStyle(const CLSID& id, IVnxStyle** style) = 0;
    virtual HRESULT AddStyle(IVnxStyle* style, int32_t* id) = 0; // the caller owns one use of the new style
    // Returns a copy to be changed and then added. Copies of texts support IVnxTextStyle.
    virtual HRESULT CopyStyle(int32_t id, IVnxStyle** copy) = 0;
    // E_INVALIDARG: there is no style with this id.
    virtual HRESULT AddStyleRef(int32_t id) = 0;
    virtual HRESULT ReleaseStyleRef(int32_t id) = 0;
    virtual HRESULT GetStyle(int32_t id, const IID& interfaceId, void** style) = 0;

    // While locked, other threads can't add or delete styles. The position starts at 0. S_FALSE after the last style.
    virtual HRESULT Lock() = 0;
    virtual HRESULT Unlock() = 0;
    virtual HRESULT NextStyle(const CLSID& id, int32_t* position, int32_t* style) = 0;
};

#pragma GCC visibility pop

template <typename Interface = IVnxStyle>
Holder<Interface> styleOf(IVnxStyleList* styles, int32_t id) {
    Holder<Interface> style;
    if (styles && id != IVnxStyleList::noStyle) styles->GetStyle(id, Interface::iid, style.outVoid());
    return style;
}
