// Decodes sound files with libsndfile.
#pragma once

#include "platform/media/backend.h"

Result<DecodedSound> decodeFile(std::span<const uint8_t> file, size_t mostBytes);
