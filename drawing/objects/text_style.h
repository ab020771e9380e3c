// A text style that is being changed: IVnxStyleList::CopyStyle gives one for a text, and AddStyle stores what it has
// become.
#pragma once

#include "drawing/document/style.h"

#pragma GCC visibility push(default)

// Changes reach all letters and paragraphs.
class IVnxTextStyle : public IUnknown {
public:
    static constexpr IID iid = {0x7C0FE42C, 0x1733, 0x11D2, {0x9F, 0xD6, 0x00, 0x00, 0x44, 0x05, 0x0E, 0x60}};
    virtual HRESULT SetCharAttributeA(int font) = 0; // its index in the font manager
    virtual HRESULT SetCharAttributeB(float points) = 0;
    virtual HRESULT SetFrameValue(float scale) = 0; // of textPrepareFrameMatrix: letters grow by it
    virtual HRESULT SetFontFlagA(bool bold) = 0;
    virtual HRESULT SetFontFlagB(bool italic) = 0;
    virtual HRESULT SetFontFlagC(bool underline) = 0;
    virtual HRESULT SetFontFlagD(bool strikeOut) = 0;
    virtual HRESULT SetAlignment(uint32_t alignment) = 0; // tagVNXPARAGRAPHSTYLEDATA::Alignment
    virtual HRESULT SetLineSpacing(float lines) = 0;
    virtual HRESULT SetFill(int32_t fill) = 0; // -1: none, as the next one
    virtual HRESULT SetPen(int32_t pen) = 0;
    virtual HRESULT ClearCharacters() = 0;
    virtual HRESULT GetStyle(IVnxStyle** style) = 0; // as it is now
};

#pragma GCC visibility pop

Holder<IVnxStyle> makeTextCopy(IVnxStyleList* styles, int32_t text);
