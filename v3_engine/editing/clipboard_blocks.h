// Bytes on the clipboard, which is open meanwhile (imaging/core/opened_clipboard.h).
#pragma once

#include <optional>
#include <span>
#include <vector>

#include "platform/base/types.h"

bool putBlock(UINT format, std::span<const uint8_t> bytes);
std::optional<std::vector<uint8_t>> getBlock(UINT format); // nothing: there is none of this format
