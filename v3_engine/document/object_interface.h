// The interface of an object for other programs: its kind, look, size, and data that they can attach.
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
        ofObject = 1,      // for texts on a path: the look of the path instead of the letters
        makesMissing = 16, // adds a transparency if the object has none
    };

    // `info` may be null; it is filled with zeros.
    virtual HRESULT GetKind(int32_t* kind, uint32_t (*info)[4]) = 0;
    // Return S_FALSE and null if the object has no such look.
    virtual HRESULT GetFill(IV3FillFormat** fill, uint32_t flags) = 0;
    virtual HRESULT GetPen(IV3PenFormat** pen, uint32_t flags) = 0;
    virtual HRESULT GetShadow(IV3ShadowFormat** shadow, uint32_t flags) = 0;
    virtual HRESULT GetTransparency(IV3FillFormat** fill, uint32_t flags) = 0;
    virtual HRESULT SetUserData(const void* data, uint32_t size) = 0; // null and 0 remove the data
    // `buffer` may be null, to query only the size. Otherwise it must be large enough.
    virtual HRESULT GetUserData(void* buffer, uint32_t* size) = 0;
    // Includes outline and shadow. In the coordinates of the mapper's rulers.
    virtual HRESULT GetBounds(const CV3Mapper* mapper, RulerRect* rect) = 0;
};

// The interface keeps the object alive. Its changes can't be undone.
Holder<IV3Object> createObjectInterface(std::shared_ptr<CV3Object> object);
