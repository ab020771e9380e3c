// A selected text goes onto the outline of the object that is selected with it, and becomes straight again. S_FALSE:
// the selection isn't like that.
#pragma once

#include "platform/objects/unknown.h"

class IVnxDocument;

HRESULT putTextOnPath(IVnxDocument& document);
HRESULT straightenText(IVnxDocument& document);
