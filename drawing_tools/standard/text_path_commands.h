// putTextOnPath() writes the selected text along the outline of the other selected object; straightenText() reverts
// that. S_FALSE: the selection doesn't allow it.
#pragma once

#include "platform/objects/unknown.h"

class IVnxDocument;

HRESULT putTextOnPath(IVnxDocument& document);
HRESULT straightenText(IVnxDocument& document);
