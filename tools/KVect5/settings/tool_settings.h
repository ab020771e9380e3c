// The settings that tools and the drawing library read from their host, and the dialogs that open when their item is
// set.
#pragma once

#include "drawing/services/host_state.h"
#include "tools/KVect5/values/length_unit.h"

class ToolSettings final : public HostState {
public:
    explicit ToolSettings(HWND owner);
    void setUnit(const LengthUnit& shown) { unit = shown; }
    CLSID edit(CLSID lengthsIn); // opens the dialog for the settings; returns the chosen unit of lengths

private:
    HRESULT PutData(int state, int item, intptr_t data) override;
    bool run(int item);
    bool adjustPicture();

    const HWND owner;
    LengthUnit unit;
};
