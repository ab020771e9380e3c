// What carries a drawing out of the library: to the clipboard, or along with the mouse.
#pragma once

#include "platform/objects/data_object.h"

#pragma GCC visibility push(default)

constexpr const char* drawingClipboardFormat = "KMF4{65F2E155-0799-4ebd-866A-4B63312348C9}"; // a whole drawing file

// An empty data object, which keeps all that it is given, in this order; the first of equal formats counts. A drawing
// in it is offered as a file too, named after its text.
extern "C" HRESULT KmfCreateDataObject(IDataObject** out);

#pragma GCC visibility pop
