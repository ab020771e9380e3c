// Whole streams of a compound file.
#pragma once

#include <cstdint>
#include <span>
#include <string_view>
#include <vector>

#include "platform/objects/storage.h"

HRESULT readStream(IStream& stream, std::vector<uint8_t>& bytes); // from its start
HRESULT readStream(IStorage& storage, std::string_view name, std::vector<uint8_t>& bytes);
HRESULT writeStream(IStorage& storage, std::string_view name, std::span<const uint8_t> bytes); // replaces an older one
