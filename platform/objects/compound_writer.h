// From a tree of storages and streams to the bytes of a compound file.
#pragma once

#include <functional>
#include <span>

#include "platform/objects/compound_node.h"

// Writes the whole tree in one go from the first byte to the last, without gaps.
using CompoundSink = std::function<HRESULT(std::span<const uint8_t>)>;
HRESULT writeCompoundFile(const CompoundNode& root, const CompoundSink& sink);
