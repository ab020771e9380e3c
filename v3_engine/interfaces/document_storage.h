// Drawings in storages: on their way to files, the clipboard and other layers.
#pragma once

#include "v3_engine/document/document.h"

HRESULT makeMemoryStorage(Holder<IStorage>& storage); // never reaches the disk
HRESULT saveSelection(CV3Document& document, IStorage& to);

// The objects of the stored drawing's first page, or of that with its selection, come on top of the layer and are the
// selection then. Pictures and text styles come along.
HRESULT pasteDrawing(IStorage& from, CV3DocData& document, const CV3Place& layer);
