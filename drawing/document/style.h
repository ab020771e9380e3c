// How shapes look: fills, pens, shadows and the like, which objects share through the document's style table.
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
    virtual HRESULT GetValue(const void** value) = 0; // its data (fill, pen ...), valid as long as the style
    virtual HRESULT GetFlag(uint32_t* flag) = 0;      // not 0: whoever brings it into a document uses it once more
    virtual HRESULT GetLogFont(LOGFONT*) { return S_FALSE; } // of fonts, at their size on the screen
    virtual HRESULT GetImage(HIMAGE*) { return S_FALSE; }    // of bitmaps: the whole picture, for KBLDeleteImage
    virtual uint32_t GetReferences(const StyleReference** first) = 0; // to other styles; gives their number
    // Only before the style stands in a table: drawing threads read it without a lock.
    virtual HRESULT WriteData(const tagVNXTRANSPORTHEADER* record) = 0;
    virtual HRESULT GetDataSize(uint32_t* size) = 0;
    virtual HRESULT ReadData(uint32_t size, void* record) = 0;
};

// The styles of a document by their ids. A style goes when its last use does. From any thread.
class IVnxStyleList : public IUnknown {
public:
    static constexpr IID iid = {0x7C0FE420, 0x1733, 0x11D2, {0x9F, 0xD6, 0x00, 0x00, 0x44, 0x05, 0x0E, 0x60}};
    static constexpr int32_t noStyle = -1;
    static constexpr int32_t builtInCount = 25; // ids 0 to 24, in every document; uses of them don't count

    virtual HRESULT CreateStyle(const CLSID& id, IVnxStyle** style) = 0; // to be loaded, then added
    virtual HRESULT AddStyle(IVnxStyle* style, int32_t* id) = 0;         // with one use, which is the caller's
    // To be changed, then added. Copies of texts answer IVnxTextStyle.
    virtual HRESULT CopyStyle(int32_t id, IVnxStyle** copy) = 0;
    // E_INVALIDARG for an id without a style.
    virtual HRESULT AddStyleRef(int32_t id) = 0;
    virtual HRESULT ReleaseStyleRef(int32_t id) = 0;
    virtual HRESULT GetStyle(int32_t id, const IID& interfaceId, void** style) = 0;

    // While it is locked no style comes or goes on other threads. The position starts at 0; S_FALSE behind the last.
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
