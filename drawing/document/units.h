// The six units for displaying and entering lengths.
#pragma once

#include <string>
#include <vector>

#include "drawing/services/class_ids.h"

class IVnxUnit;

#pragma GCC visibility push(default)

class IVnxUnitManager : public IUnknown {
public:
    static constexpr IID iid = {0xC5AFE465, 0x5203, 0x11D2, {0x99, 0x7E, 0x00, 0x4F, 0x49, 0x03, 0xAB, 0x62}};
    virtual HRESULT Init() = 0;
    virtual HRESULT FindUnit(const CLSID& id, IVnxUnit** unit) = 0; // E_FAIL: unknown unit
    virtual HRESULT GetDefaultUnit(CLSID* id) = 0;
    virtual HRESULT SetDefaultUnit(const CLSID& id) = 0;
    // S_FALSE after the last one. Returned units have no reference of their own. All results except for the position
    // may be null.
    virtual HRESULT GetFirstUnit(size_t* position, CLSID* id, IVnxUnit** unit) = 0;
    virtual HRESULT GetNextUnit(size_t* position, CLSID* id, IVnxUnit** unit) = 0;
    struct NamedValue {
        std::string name; // lower case
        double value;
    };
    // Evaluates a text like "10mm+1in" in the target unit. If that is null, unit names in the text are ignored.
    virtual HRESULT Calculate(std::string_view text, IVnxUnit* target, double* result,
                              const std::vector<NamedValue>& values = {}) = 0;
};

#pragma GCC visibility pop
