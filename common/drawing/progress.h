// Progress of operations on drawings, in weighted phases, with a way to cancel them.
#pragma once

#include "platform/objects/unknown.h"

#pragma GCC visibility push(default)

// Called on the thread that does the work.
class IVnxProgress : public IUnknown {
public:
    static constexpr IID iid = {0x7C0FE424, 0x1733, 0x11D2, {0x9F, 0xD6, 0x00, 0x00, 0x44, 0x05, 0x0E, 0x60}};
    static constexpr HRESULT cancelled = S_FALSE;
    // `fraction` is that of the current phase. Both arguments may be null. S_FALSE: the user has cancelled, so stop.
    virtual HRESULT SetPos(const float* fraction, const char* text) = 0;
    virtual HRESULT SetPos(const float* fraction, uint32_t textId) = 0;
    virtual HRESULT Show(bool show) = 0;
    // Divides the current phase into smaller ones. The weights must add up to 1; null: equal weights. With lockText,
    // the phases can't change the text.
    virtual HRESULT SetPhases(uint32_t count, const float* weights, bool lockText) = 0;
    virtual HRESULT NextPhase() = 0; // S_FALSE if this was the last phase
    // Delays the display by this number of milliseconds (0: 150); -1 ends the delay.
    virtual HRESULT SetDelay(int milliseconds, bool waitCursor) = 0;
};

#pragma GCC visibility pop
