// Reads and writes whole streams of a compound file.
#pragma once

#include <cstdint>
#include <span>
#include <string_view>
#include <vector>

#include "platform/objects/storage.h"

HRESULT readStream(IStream& stream, std::vector<uint8_t>& bytes); // from the beginning, whatever its position is
HRESULT readStream(IStorage& storage, std::string_view name, std::vector<uint8_t>& bytes);
// Replaces an existing stream.
HRESULT writeStream(IStorage& storage, std::string_view name, std::span<const uint8_t> bytes);
