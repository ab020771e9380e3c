// Colours the selected objects.
#pragma once

#include "platform/objects/unknown.h"

struct tagCOLORDATALITE;

#pragma GCC visibility push(default)
// The flags are those of ApplyColorBody. Without a colour the selected objects lose theirs. If nothing is selected, it
// returns S_OK without an undo step.
extern "C" HRESULT KmfApplyColor(IUnknown* document, const tagCOLORDATALITE* color, uint32_t flags);
#pragma GCC visibility pop
