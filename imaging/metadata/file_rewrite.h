// Creates a new version of a file from another file or from itself. The target is replaced only when the new file is
// complete.
#pragma once

#include <functional>

#include "imaging/core/byte_stream.h"

void rewriteFile(const std::string& source, const std::string& target,
                 const std::function<void(ByteStream& from, ByteStream& to)>& write);
