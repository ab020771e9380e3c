// From the bytes of a compound file to the tree of storages and streams in it.
#pragma once

#include "platform/objects/compound_node.h"

// Reads the tree; the streams' bytes stay in the source until somebody wants them. A stream whose sectors don't hold
// together is there, but can't be read.
HRESULT readCompoundFile(std::shared_ptr<ByteStore> source, std::shared_ptr<CompoundNode>& root);
bool isCompoundFile(ByteStore& source);
