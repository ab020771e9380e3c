// How long operations on drawings tell how far they are, in weighted phases, until they are cancelled.
#pragma once

#include "platform/objects/unknown.h"

#pragma GCC visibility push(default)

// For the thread that does the work.
class IVnxProgress : public IUnknown {
public:
    static constexpr IID iid = {0x7C0FE424, 0x1733, 0x11D2, {0x9F, 0xD6, 0x00, 0x00, 0x44, 0x05, 0x0E, 0x60}};
    static constexpr HRESULT cancelled = S_FALSE;
    // The fraction is of the current phase. Each may be null. S_FALSE: stop, the user has cancelled.
    virtual HRESULT SetPos(const float* fraction, const char* text) = 0;
    virtual HRESULT SetPos(const float* fraction, uint32_t textId) = 0;
    virtual HRESULT Show(bool show) = 0;
    // Divides the current phase. The weights add up to 1; null: equal ones. Texts can be locked out of the phases.
    virtual HRESULT SetPhases(uint32_t count, const float* weights, bool lockText) = 0;
    virtual HRESULT NextPhase() = 0; // S_FALSE in the last one
    // Shows nothing before so many milliseconds (0: 150) have passed; -1 ends the delay.
    virtual HRESULT SetDelay(int milliseconds, bool waitCursor) = 0;
};

#pragma GCC visibility pop
