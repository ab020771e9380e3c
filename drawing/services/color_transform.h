// Changes all colours and pictures of a drawing pass: a single replacement colour, brightness, negative, or one
// printing plate as grey.
#pragma once

#include "platform/objects/unknown.h"

struct tagCOLORDATALITE;

#pragma GCC visibility push(default)

// To be used by one thread at a time.
class IVnxColorTransform : public IUnknown {
public:
    static constexpr IID iid = {0xC5AFE469, 0x5203, 0x11D2, {0x99, 0x7E, 0x00, 0x4F, 0x49, 0x03, 0xAB, 0x62}};
    virtual HRESULT Clone(IVnxColorTransform** copy) = 0; // copies the settings, but not the saved states
    virtual HRESULT TransformColor(const tagCOLORDATALITE* color, uint32_t* rgb) = 0;
    // Both images have the same size and 24 bits per pixel; they may be the same image.
    virtual HRESULT TransformImage(HIMAGE source, HIMAGE target) = 0;
    virtual bool IsActive() = 0; // false: colours don't change
    virtual HRESULT Reset() = 0;
    virtual HRESULT SetReplaceColor(bool on, const tagCOLORDATALITE* color) = 0; // null: keeps the previous colour
    virtual HRESULT GetReplaceColor(bool* on, tagCOLORDATALITE* color) = 0;      // `color` is only written if it is on
    virtual HRESULT SetSeparation(int plate) = 0;                                // ColorPlate
    virtual HRESULT GetSeparation(int* plate) = 0;
    virtual HRESULT SetBrightness(float brightness) = 0; // -1 black, 0 unchanged, 1 white
    virtual HRESULT AddBrightness(float change) = 0;
    virtual HRESULT GetBrightness(float* brightness) = 0;
    virtual HRESULT SetNegative(bool negative) = 0;
    virtual HRESULT GetNegative(bool* negative) = 0;
    virtual HRESULT PushPopState(bool push) = 0; // true saves the state, false restores it; E_FAIL: no state was saved
};

extern "C" HRESULT colCreateColorTransform(IVnxColorTransform** out);

#pragma GCC visibility pop
