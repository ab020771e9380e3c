// A colour for what is selected.
#pragma once

#include "platform/objects/unknown.h"

struct tagCOLORDATALITE;

#pragma GCC visibility push(default)
// The flags are those of ApplyColorBody; without a colour the selected objects lose theirs. S_OK, and no step to undo,
// while nothing is selected.
extern "C" HRESULT KmfApplyColor(IUnknown* document, const tagCOLORDATALITE* color, uint32_t flags);
#pragma GCC visibility pop
