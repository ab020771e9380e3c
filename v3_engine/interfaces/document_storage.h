// Drawings in storages: on their way to files, the clipboard and other layers.
#pragma once

#include "v3_engine/document/document.h"

HRESULT makeMemoryStorage(Holder<IStorage>& storage); // never reaches the disk
HRESULT saveSelection(CV3Document& document, IStorage& to);

// The objects of the drawing's first page, or of that with its selection, come on top of the layer and are the
// selection then. Pictures and text styles come along.
void takeDrawing(CV3DocData& drawing, CV3DocData& document, const CV3Place& layer);
