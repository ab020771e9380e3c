// Returns the selected objects for the clipboard or a drag: as a drawing, which can be pasted again, and as a picture
// for other programs.
#pragma once

#include "platform/objects/data_object.h"
#include "v3_engine/document/document.h"

HRESULT createSelectionData(CV3Document& document, IDataObject** out); // S_FALSE and null if nothing is selected
