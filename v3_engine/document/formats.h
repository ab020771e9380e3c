// Interfaces for other programs that read and change the look of an object. Lengths are in the unit of the given
// mapper. Changes repaint the object, but can't be undone.
#pragma once

#include <functional>

#include "platform/graphics/gdi.h"
#include "platform/objects/unknown.h"
#include "v3_engine/document/attributes.h"

class CV3Mapper;

class IV3FillFormat : public IUnknown {
public:
    static constexpr IID iid = {0x250E0A50, 0xFDEA, 0x11D0, {0xB3, 0xF3, 0x00, 0x00, 0x44, 0x05, 0x0E, 0x60}};
    virtual HRESULT SetKind(int kind) = 0;
    virtual HRESULT SetParam1(int value) = 0;
    virtual HRESULT SetParam2(int value) = 0;
    virtual HRESULT SetParam3(int value) = 0;
    virtual HRESULT SetParam4(int value) = 0;
    virtual HRESULT SetColor(const CV3ColorValue* color) = 0;
    // Takes the ownership of the bitmap. With `tile` it is repeated in the given width and height.
    virtual HRESULT SetBitmap(HBITMAP bitmap, int tile, const CV3Mapper* mapper, const double* size) = 0;
    virtual HRESULT GetKind(int* kind) = 0;
    virtual HRESULT GetParam1(int* value) = 0;
    virtual HRESULT GetParam2(int* value) = 0;
    virtual HRESULT GetParam3(int* value) = 0;
    virtual HRESULT GetParam4(int* value) = 0;
    virtual HRESULT GetColor(CV3ColorValue* color) = 0;
    // Each out parameter may be null. The caller owns the bitmap. The size is 0 if it isn't tiled.
    virtual HRESULT GetBitmap(HBITMAP* bitmap, int* tile, const CV3Mapper* mapper, double* size) = 0;
    virtual HRESULT AddStop(const CV3ColorValue* color, int position) = 0;
    virtual HRESULT ClearStops() = 0;
    virtual HRESULT CopyTo(IV3FillFormat* target, const CV3Mapper* mapper) = 0;
};

class IV3PenFormat : public IUnknown {
public:
    static constexpr IID iid = {0x250E0A52, 0xFDEA, 0x11D0, {0xB3, 0xF3, 0x00, 0x00, 0x44, 0x05, 0x0E, 0x60}};
    virtual HRESULT SetStyle(int style) = 0;
    virtual HRESULT SetWidth(double width, const CV3Mapper* mapper) = 0;
    virtual HRESULT SetCap(int cap) = 0;   // the arrow at the start of an open line
    virtual HRESULT SetJoin(int join) = 0; // the arrow at its end
    virtual HRESULT SetColor(const CV3ColorValue* color) = 0;
    virtual HRESULT GetStyle(int* style) = 0;
    virtual HRESULT GetWidth(const CV3Mapper* mapper, double* width) = 0;
    virtual HRESULT GetCap(int* cap) = 0;
    virtual HRESULT GetJoin(int* join) = 0;
    virtual HRESULT GetColor(CV3ColorValue* color) = 0;
    virtual HRESULT CopyTo(const CV3Mapper* mapper, IV3PenFormat* target) = 0;
};

class IV3ShadowFormat : public IUnknown {
public:
    static constexpr IID iid = {0x250E0A53, 0xFDEA, 0x11D0, {0xB3, 0xF3, 0x00, 0x00, 0x44, 0x05, 0x0E, 0x60}};
    virtual HRESULT SetKind(int kind) = 0;
    virtual HRESULT SetParam1(int type) = 0;
    virtual HRESULT SetParam2(const CV3Mapper* mapper, double offsetX) = 0;
    virtual HRESULT SetParam3(const CV3Mapper* mapper, double offsetY) = 0;
    virtual HRESULT SetParam4(int strength) = 0;
    virtual HRESULT SetColor(const CV3ColorValue* color) = 0;
    virtual HRESULT GetKind(int* kind) = 0;
    virtual HRESULT GetParam1(int* type) = 0;
    virtual HRESULT GetParam2(const CV3Mapper* mapper, double* offsetX) = 0;
    virtual HRESULT GetParam3(const CV3Mapper* mapper, double* offsetY) = 0;
    virtual HRESULT GetParam4(int* strength) = 0;
    virtual HRESULT GetColor(CV3ColorValue* color) = 0;
    virtual HRESULT CopyTo(const CV3Mapper* mapper, IV3ShadowFormat* target) = 0;
};

// Reads and changes the look of an object. Both functions keep the object alive as long as the interface exists.
template <typename Look>
struct LookPlace {
    std::function<const Look&()> get;
    std::function<void(const Look&)> set;
};

// `pictures` are those of the object's document; they store the bitmaps of fills.
Holder<IV3FillFormat> createFormat(LookPlace<CV3Fill> place, std::shared_ptr<CV3Pictures> pictures);
Holder<IV3PenFormat> createFormat(LookPlace<CV3Pen> place);
Holder<IV3ShadowFormat> createFormat(LookPlace<CV3Shadow> place);
