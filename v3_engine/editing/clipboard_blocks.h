// Reads and writes bytes on the clipboard, which must be open meanwhile (imaging/core/opened_clipboard.h).
#pragma once

#include <optional>
#include <span>
#include <vector>

#include "platform/base/types.h"

bool putBlock(UINT format, std::span<const uint8_t> bytes);
std::optional<std::vector<uint8_t>> getBlock(UINT format); // nullopt if it has no data in this format
