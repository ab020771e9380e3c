// Stores drawings in storages, for files, the clipboard, and moving objects to other layers.
#pragma once

#include "v3_engine/document/document.h"

HRESULT makeMemoryStorage(Holder<IStorage>& storage); // isn't written to a file
HRESULT saveSelection(CV3Document& document, IStorage& to);

// Moves the objects of the drawing's first page to the top of the layer, with their pictures and text styles, and
// selects them. In a saved selection, that page is the one with the selected objects.
void takeDrawing(CV3DocData& drawing, CV3DocData& document, const CV3Place& layer);
