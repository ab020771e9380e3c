// Reads the picture that another program has left in the storage of its object, since that program can't be asked.
#pragma once

#include "platform/classes/gdi_objects.h"
#include "platform/objects/storage.h"

// Returns null if there is no picture. `size` is in hundredths of a millimetre, for pictures that have none.
Owned<HENHMETAFILE> presentationOf(IStorage& storage, SIZE size);
