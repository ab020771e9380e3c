// While the desktop's own menus, questions and errors are open: they belong to this window.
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
