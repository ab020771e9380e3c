// A source of fonts for texts in drawings. The font manager combines several of them and numbers all their fonts.
#pragma once

#include "drawing/services/class_ids.h"

struct LOGFONT;
class IVnxFontManager;

class IVnxFontProvider : public IUnknown {
public:
    static constexpr IID iid = {0x7C0FE426, 0x1733, 0x11D2, {0x9F, 0xD6, 0x00, 0x00, 0x44, 0x05, 0x0E, 0x60}};
    virtual HRESULT Attach(IVnxFontManager* manager) = 0; // borrowed: the manager outlives the provider
    virtual int GetFontCount() = 0;
    // The manager passes valid indices only.
    virtual HRESULT GetFontName(int index, std::string* name) = 0;
    virtual HRESULT GetTypeSymbol(int index, HBITMAP* symbol) = 0;
    virtual HRESULT FillLogFont(int index, float size, int charSet, LOGFONT* font) = 0;
};

// The fonts that drawings in this process use.
class IVnxFontList : public IUnknown {
public:
    static constexpr IID iid = {0x7C0FE429, 0x1733, 0x11D2, {0x9F, 0xD6, 0x00, 0x00, 0x44, 0x05, 0x0E, 0x60}};
};
