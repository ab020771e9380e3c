// A dialog of the host: an item of UIStates::dialogs opens it, others hold its initial values and its results. False if
// the host has no such dialogs.
#pragma once

#include <bit>

#include "drawing/services/global_ui.h"
#include "drawing_tools/base/tool_commands.h"

class HostDialog {
public:
    HostDialog()
        : manager(Holder<IVnxUIManager>::take(KmfGetGlobalUIManager(false))) {
        if (manager && FAILED(manager->FindState(&UIStates::dialogs, &state))) state = -1;
    }
    explicit operator bool() const { return state >= 0; }
    void put(int item, int32_t value) const { manager->PutItemData(state, item, value, false); }
    void put(int item, float value) const { put(item, std::bit_cast<int32_t>(value)); }
    bool run(int item, int32_t kind = 0) const { // returns true if the user has accepted the dialog
        put(item, kind);
        return number(item) == 1;
    }
    int32_t number(int item) const { return commandData(manager.get(), UIStates::dialogs, item); }
    float real(int item) const { return std::bit_cast<float>(number(item)); }

private:
    const Holder<IVnxUIManager> manager;
    int state = -1;
};
