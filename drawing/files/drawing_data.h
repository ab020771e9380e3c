// Data objects for copying drawings to the clipboard and for dragging them.
#pragma once

#include "platform/objects/data_object.h"

#pragma GCC visibility push(default)

// Contains a complete drawing file.
constexpr const char* drawingClipboardFormat = "KMF4{65F2E155-0799-4ebd-866A-4B63312348C9}";

// Creates an empty data object. It stores data in the order in which they are set; of several with the same format the
// first one is returned. A drawing is also offered as a file, whose name is taken from its text.
extern "C" HRESULT KmfCreateDataObject(IDataObject** out);

#pragma GCC visibility pop
