// Changes a text style: IVnxStyleList::CopyStyle returns this interface for texts, AddStyle stores the result.
#pragma once

#include "drawing/document/style.h"

#pragma GCC visibility push(default)

// Each change applies to all letters and paragraphs.
class IVnxTextStyle : public IUnknown {
public:
    static constexpr IID iid = {0x7C0FE42C, 0x1733, 0x11D2, {0x9F, 0xD6, 0x00, 0x00, 0x44, 0x05, 0x0E, 0x60}};
    virtual HRESULT SetCharAttributeA(int font) = 0; // index in the font manager
    virtual HRESULT SetCharAttributeB(float points) = 0;
    // `scale` from textPrepareFrameMatrix(); the font size is multiplied by it.
    virtual HRESULT SetFrameValue(float scale) = 0;
    virtual HRESULT SetFontFlagA(bool bold) = 0;
    virtual HRESULT SetFontFlagB(bool italic) = 0;
    virtual HRESULT SetFontFlagC(bool underline) = 0;
    virtual HRESULT SetFontFlagD(bool strikeOut) = 0;
    virtual HRESULT SetAlignment(uint32_t alignment) = 0; // tagVNXPARAGRAPHSTYLEDATA::Alignment
    virtual HRESULT SetLineSpacing(float lines) = 0;
    virtual HRESULT SetFill(int32_t fill) = 0; // -1: none, also in SetPen
    virtual HRESULT SetPen(int32_t pen) = 0;
    virtual HRESULT ClearCharacters() = 0;
    virtual HRESULT GetStyle(IVnxStyle** style) = 0; // the changed style
};

#pragma GCC visibility pop

Holder<IVnxStyle> makeTextCopy(IVnxStyleList* styles, int32_t text);
