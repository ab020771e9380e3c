// Reads a compound file into a tree of storages and streams.
#pragma once

#include "platform/objects/compound_node.h"

// Reads the tree; the bytes of streams stay in the source until they are needed. Streams with an invalid chain of
// sectors are listed, but reading them fails.
HRESULT readCompoundFile(std::shared_ptr<ByteStore> source, std::shared_ptr<CompoundNode>& root);
bool isCompoundFile(ByteStore& source);
