// The one UI manager of the process, through which library, tools and hosts meet.
#pragma once

#include "drawing/services/ui_manager.h"

struct tagVNXCOPYOPTIONS;

#pragma GCC visibility push(default)
extern "C" {
IVnxUIManager* KmfGetGlobalUIManager(int create); // with a reference; null when there is none
intptr_t KmfGetDialogData(int item);              // a setting that dialogs share; 0 when the host has none
HRESULT KmfInitDialogData(tagVNXCOPYOPTIONS* options);
HRESULT KmfInvokeAppHelp(intptr_t a, intptr_t b); // what they mean is up to the host
}
#pragma GCC visibility pop

void releaseGlobalUIManager();
