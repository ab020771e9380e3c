// The table with this library's functions for the imaging library. Each dialog registers its own function:
//
//     const DialogEntry entry{&KxlDlgsInterface::ImageAssignText, KxlDlgsImageAssignText};
#pragma once

#include <functional>

#include "imaging/metadata/dialogs_interface.h"

#pragma GCC visibility push(default)

extern "C" {
int KxlDlgsGetInterface(KxlDlgsInterface* table);      // returns 0 if `table` is null
void KxlDlgsSetCallBack(BOOL (*filter)(MSG* message)); // called with messages that dialogs don't handle; may be null
}

#pragma GCC visibility pop

class DialogEntry {
public:
    // Entries must be global constants.
    template <typename Function>
    DialogEntry(Function KxlDlgsInterface::*slot, Function function) {
        add([=](KxlDlgsInterface& table) { table.*slot = function; });
    }

private:
    static void add(std::function<void(KxlDlgsInterface&)> entry);
};
