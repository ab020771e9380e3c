// The picture that an object of another program leaves in its storage, for those who can't ask the program.
#pragma once

#include "platform/classes/gdi_objects.h"
#include "platform/objects/storage.h"

// The size is in hundredths of a millimetre, for pictures that have none. Null when there is nothing to see.
Owned<HENHMETAFILE> presentationOf(IStorage& storage, SIZE size);
