// A drawn object as callers from outside know it: its kind, look, size, and data of their own.
#pragma once

#include "v3_engine/document/formats.h"
#include "v3_engine/document/object.h"

struct RulerRect;

class IV3Object : public IUnknown {
public:
    static constexpr IID iid = {0x250E0A51, 0xFDEA, 0x11D0, {0xB3, 0xF3, 0x00, 0x00, 0x44, 0x05, 0x0E, 0x60}};
    enum Kind : int32_t {
        rectangle = 3,
        ellipse,
        line,
        polygon,
        star,
        paragraphText,
        bitmap,
        metafile,
        artisticText,
        table,
        embedded,
        group,
        combinedGroup,
        blend,
    };
    enum Flags : uint32_t {
        ofObject = 1,      // of texts on a path: the look of the path, not of the letters
        makesMissing = 16, // a transparency, for an object without one
    };

    // Info, which may be null, is cleared.
    virtual HRESULT GetKind(int32_t* kind, uint32_t (*info)[4]) = 0;
    // S_FALSE and null for objects that have no such look.
    virtual HRESULT GetFill(IV3FillFormat** fill, uint32_t flags) = 0;
    virtual HRESULT GetPen(IV3PenFormat** pen, uint32_t flags) = 0;
    virtual HRESULT GetShadow(IV3ShadowFormat** shadow, uint32_t flags) = 0;
    virtual HRESULT GetTransparency(IV3FillFormat** fill, uint32_t flags) = 0;
    virtual HRESULT SetUserData(const void* data, uint32_t size) = 0; // null and 0: none
    // Without a buffer it only gives the size; the buffer has to be large enough.
    virtual HRESULT GetUserData(void* buffer, uint32_t* size) = 0;
    // With outline and shadow, on the mapper's rulers.
    virtual HRESULT GetBounds(const CV3Mapper* mapper, RulerRect* rect) = 0;
};

// Keeps the object alive. Changes through it can't be undone.
Holder<IV3Object> createObjectInterface(std::shared_ptr<CV3Object> object);
