// Units of length as users read them: millimetres, inches and others.
#pragma once

#include "platform/objects/unknown.h"

#pragma GCC visibility push(default)

class IVnxUnit : public IUnknown {
public:
    static constexpr IID iid = {0xC5AFE463, 0x5203, 0x11D2, {0x99, 0x7E, 0x00, 0x4F, 0x49, 0x03, 0xAB, 0x62}};
    virtual HRESULT GetClassId(CLSID* id) = 0;
    virtual HRESULT GetUnitName(const char** name) = 0;
    virtual HRESULT GetAbbreviation(const char** text) = 0;
    // With an origin, the values are coordinates, and the flags are IVnxMapper::firstIsY and alternateXY.
    virtual HRESULT ToUnits(const int32_t* lengths, double* out, int count, const POINT* origin, uint32_t flags) = 0;
    virtual HRESULT FromUnits(const double* values, int32_t* out, int count, const POINT* origin, uint32_t flags) = 0;
    // The smallest suitable distance of ruler marks that is at least `value`, and three levels of subdivision.
    virtual HRESULT GetRulerSteps(double value, double* step, double* first, double* second, double* third) = 0;
    virtual HRESULT IsImperial(int* imperial) = 0;
    enum Use { fine = 1, coarse = 2 };
    // For number fields; both results may be null.
    virtual HRESULT GetPrecision(int use, float* increment, int* decimals) = 0;
};

#pragma GCC visibility pop
