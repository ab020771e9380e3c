// IStorage and IStream for the layers of a compound document.
#pragma once

#include "platform/objects/compound_document.h"
#include "platform/objects/storage.h"

// Creates the storage of a layer. When its last reference is released, the layer is closed.
IStorage* newLayerStorage(std::shared_ptr<CompoundLayer> layer, bool writable);
