// The fonts for texts in drawings.
#pragma once

#include <string>

#include "platform/objects/unknown.h"

struct LOGFONT;

#pragma GCC visibility push(default)

constexpr CLSID CLSID_VnxFontManager = {0x83D40FB4, 0x18B7, 0x11D2, {0x9F, 0xDB, 0x00, 0x00, 0x44, 0x05, 0x0E, 0x60}};

class IVnxFontChanges : public IUnknown { // called by the font manager when fonts are added or removed
public:
    static constexpr IID iid = {0x7C0FE425, 0x1733, 0x11D2, {0x9F, 0xD6, 0x00, 0x00, 0x44, 0x05, 0x0E, 0x60}};
    virtual HRESULT FontsChanged() = 0;
};

// Accesses fonts by their index. It has the same identifier as IVnxLibraryServices, but no object has both interfaces.
class IVnxFontManager : public IUnknown {
public:
    static constexpr IID iid = {0x7C0FE423, 0x1733, 0x11D2, {0x9F, 0xD6, 0x00, 0x00, 0x44, 0x05, 0x0E, 0x60}};
    virtual int GetFontCount() = 0;
    virtual HRESULT GetFontName(int index, std::string* name) = 0;
    // A small picture on white; it belongs to the manager.
    virtual HRESULT GetTypeSymbol(int index, HBITMAP* symbol) = 0;
    virtual HRESULT FillLogFont(int index, float size, int charSet, LOGFONT* font) = 0;
    virtual HRESULT Advise(IVnxFontChanges* changes, int* cookie) = 0;
    virtual HRESULT Unadvise(int cookie) = 0;
    virtual HRESULT RegisterProvider(const CLSID& provider) = 0; // registers a class that provides fonts
};

#pragma GCC visibility pop
