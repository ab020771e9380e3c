// What a drawing pass does to every colour and picture: one colour for all, lighter or darker, negative, one printing
// plate as grey.
#pragma once

#include "platform/objects/unknown.h"

struct tagCOLORDATALITE;

#pragma GCC visibility push(default)

// For one thread at a time.
class IVnxColorTransform : public IUnknown {
public:
    static constexpr IID iid = {0xC5AFE469, 0x5203, 0x11D2, {0x99, 0x7E, 0x00, 0x4F, 0x49, 0x03, 0xAB, 0x62}};
    virtual HRESULT Clone(IVnxColorTransform** copy) = 0; // with the settings, without the saved ones
    virtual HRESULT TransformColor(const tagCOLORDATALITE* color, uint32_t* rgb) = 0;
    // Two pictures of the same size with 24 bits, or the same one twice.
    virtual HRESULT TransformImage(HIMAGE source, HIMAGE target) = 0;
    virtual bool IsActive() = 0; // false: everything stays as it is
    virtual HRESULT Reset() = 0;
    virtual HRESULT SetReplaceColor(bool on, const tagCOLORDATALITE* color) = 0; // null keeps the old colour
    virtual HRESULT GetReplaceColor(bool* on, tagCOLORDATALITE* color) = 0;      // the colour only while it is on
    virtual HRESULT SetSeparation(int plate) = 0;                                // ColorPlate
    virtual HRESULT GetSeparation(int* plate) = 0;
    virtual HRESULT SetBrightness(float brightness) = 0; // -1 black, 0 unchanged, 1 white
    virtual HRESULT AddBrightness(float change) = 0;
    virtual HRESULT GetBrightness(float* brightness) = 0;
    virtual HRESULT SetNegative(bool negative) = 0;
    virtual HRESULT GetNegative(bool* negative) = 0;
    virtual HRESULT PushPopState(bool push) = 0; // E_FAIL when nothing is saved
};

extern "C" HRESULT colCreateColorTransform(IVnxColorTransform** out);

#pragma GCC visibility pop
