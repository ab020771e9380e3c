// The functions that the imaging library finds here. Each dialog enters its own:
//
//     const DialogEntry entry{&KxlDlgsInterface::ImageAssignText, KxlDlgsImageAssignText};
#pragma once

#include <functional>

#include "imaging/metadata/dialogs_interface.h"

#pragma GCC visibility push(default)

extern "C" {
int KxlDlgsGetInterface(KxlDlgsInterface* table);      // 0 without a table
void KxlDlgsSetCallBack(BOOL (*filter)(MSG* message)); // hears what dialogs don't use; null: nobody does
}

#pragma GCC visibility pop

class DialogEntry {
public:
    // A constant outside of functions.
    template <typename Function>
    DialogEntry(Function KxlDlgsInterface::*slot, Function function) {
        add([=](KxlDlgsInterface& table) { table.*slot = function; });
    }

private:
    static void add(std::function<void(KxlDlgsInterface&)> entry);
};
