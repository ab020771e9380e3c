// What tools and the drawing library ask their host for: settings, and dialogs that open when their item gets a value.
#pragma once

#include "drawing/services/host_state.h"
#include "tools/KVect5/values/length_unit.h"

class ToolSettings final : public HostState {
public:
    explicit ToolSettings(HWND owner);
    void setUnit(const LengthUnit& shown) { unit = shown; }
    CLSID edit(CLSID lengthsIn); // by the user; gives the unit of lengths that he wants

private:
    HRESULT PutData(int state, int item, intptr_t data) override;
    bool run(int item);
    bool adjustPicture();

    const HWND owner;
    LengthUnit unit;
};
