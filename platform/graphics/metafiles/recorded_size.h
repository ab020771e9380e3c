// The current size of a metafile that is being recorded, for callers that must keep to a limit.
#pragma once

#include <cstddef>

#include "platform/base/types.h"

#pragma GCC visibility push(default)
size_t GetRecordedSize(HDC dc); // of an enhanced metafile, in bytes
#pragma GCC visibility pop
