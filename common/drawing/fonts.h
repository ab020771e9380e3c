// The fonts for texts in drawings.
#pragma once

#include <string>

#include "platform/objects/unknown.h"

struct LOGFONT;

#pragma GCC visibility push(default)

constexpr CLSID CLSID_VnxFontManager = {0x83D40FB4, 0x18B7, 0x11D2, {0x9F, 0xDB, 0x00, 0x00, 0x44, 0x05, 0x0E, 0x60}};

class IVnxFontChanges : public IUnknown { // what the font manager calls
public:
    static constexpr IID iid = {0x7C0FE425, 0x1733, 0x11D2, {0x9F, 0xD6, 0x00, 0x00, 0x44, 0x05, 0x0E, 0x60}};
    virtual HRESULT FontsChanged() = 0;
};

// Fonts by their index. Has the same identifier as the library services; no object answers both.
class IVnxFontManager : public IUnknown {
public:
    static constexpr IID iid = {0x7C0FE423, 0x1733, 0x11D2, {0x9F, 0xD6, 0x00, 0x00, 0x44, 0x05, 0x0E, 0x60}};
    virtual int GetFontCount() = 0;
    virtual HRESULT GetFontName(int index, std::string* name) = 0;
    virtual HRESULT GetTypeSymbol(int index, HBITMAP* symbol) = 0; // a small picture on white; stays the manager's
    virtual HRESULT FillLogFont(int index, float size, int charSet, LOGFONT* font) = 0;
    virtual HRESULT Advise(IVnxFontChanges* changes, int* cookie) = 0;
    virtual HRESULT Unadvise(int cookie) = 0;
    virtual HRESULT RegisterProvider(const CLSID& provider) = 0; // a class that brings fonts
};

#pragma GCC visibility pop
