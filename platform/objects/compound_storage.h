// Storages as callers see them, over the layers of a compound document.
#pragma once

#include "platform/objects/compound_document.h"
#include "platform/objects/storage.h"

// The storage that a layer belongs to; with its last reference the layer is closed.
IStorage* newLayerStorage(std::shared_ptr<CompoundLayer> layer, bool writable);
