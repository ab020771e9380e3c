// The global UI manager of the process, which connects the library, its tools and the hosts.
#pragma once

#include "drawing/services/ui_manager.h"

struct tagVNXCOPYOPTIONS;

#pragma GCC visibility push(default)
extern "C" {
IVnxUIManager* KmfGetGlobalUIManager(int create); // the caller owns the reference; null if there is none
intptr_t KmfGetDialogData(int item); // a setting of the state UIStates::dialogs; 0 if the host doesn't have it
HRESULT KmfInitDialogData(tagVNXCOPYOPTIONS* options);
HRESULT KmfInvokeAppHelp(intptr_t a, intptr_t b); // the host defines the meaning of the parameters
}
#pragma GCC visibility pop

void releaseGlobalUIManager();
