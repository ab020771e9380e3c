// Writes a tree of storages and streams as a compound file.
#pragma once

#include <functional>
#include <span>

#include "platform/objects/compound_node.h"

// Receives the file from the first byte to the last, without gaps.
using CompoundSink = std::function<HRESULT(std::span<const uint8_t>)>;
HRESULT writeCompoundFile(const CompoundNode& root, const CompoundSink& sink);
