// While an object of this class exists, the given window is the owner of the desktop's menus, questions and error
// messages.
#pragma once

#include "browser_core/contexts.h"
#include "interface/modal_state.h"

class DesktopDialogs {
public:
    DesktopDialogs(KpxContext core, HWND owner)
        : core(core)
        , before(KpxContextSetParentWindow(core, owner))
        , scope(owner) {}
    ~DesktopDialogs() { KpxContextSetParentWindow(core, before); }
    DesktopDialogs(const DesktopDialogs&) = delete;
    DesktopDialogs& operator=(const DesktopDialogs&) = delete;

private:
    const KpxContext core;
    const HWND before;
    const ModalScope scope;
};
